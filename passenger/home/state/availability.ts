import type { HomeState } from './homeState';

/** What goes on beside the vehicles, each with its own words. */
export interface AvailabilityNews {
  /** How an automatic search has ended: it stands above everything until the next one. */
  searchMessage?: string;
  search?: 'searching' | 'found';
  alert?: string;
  watch?: { code: string; minutes: number | null };
  /** What became of the question for vehicles. */
  isAsking: boolean;
  hasFailed: boolean;
  /** It has failed for so long that the last answer says nothing any more. */
  isOutdated?: boolean;
  isFiltered: boolean;
}

/** The one line that says whether a vehicle comes. */
export function availabilityLine(home: HomeState, news: AvailabilityNews): string {
  const { demo, next, visibleUnits, summary, shown } = home;
  if (news.searchMessage) return news.searchMessage;
  if (news.search === 'found') return 'KELTO encontrado · Revisa tu viaje';
  if (news.search) return 'Buscando tu KELTO…';
  const hasDemoUnit = visibleUnits.some(({ id }) => id.startsWith('demo-kelto-'));
  if (demo?.session.scope === 'PUBLIC' && hasDemoUnit) return summary;
  if (news.alert) return news.alert;
  if (news.watch) {
    const { code, minutes } = news.watch;
    return minutes === null
      ? 'Aviso activo · ETA por confirmar'
      : `${code} · Aviso activo · ${minutes} min`;
  }
  if (news.isOutdated) return 'No se pudo actualizar';
  if (next) return `Próximo Kelto · ${next.etaMinutes} min · ${next.seatsAvailable} puestos`;
  if (visibleUnits.length > 0) return summary;
  if (news.isAsking) return 'Buscando unidades…';
  if (news.hasFailed) return 'No se pudo actualizar';
  if (!demo && shown.approachRoute?.operationalEnabled === false) {
    return 'Próximamente en operación';
  }
  return news.isFiltered ? 'Sin unidades con este filtro' : 'Sin unidades disponibles';
}
