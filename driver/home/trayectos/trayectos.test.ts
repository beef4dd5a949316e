import { demandSummary } from './demandSummary';
import { nextStep } from './OperateDock';

const row = (figures: Partial<Parameters<typeof demandSummary>[0][number]>) => ({
  coverageGap: 0,
  demandKnown: true,
  waitingSeats: 0,
  interestSeats: 0,
  activeVehicles: 0,
  ...figures,
});

test.each([
  ['Sin trayectos disponibles', []],
  ['1 trayecto necesita cobertura', [row({ coverageGap: 2 }), row({ demandKnown: false })]],
  ['2 trayectos necesitan cobertura', [row({ coverageGap: 1 }), row({ coverageGap: 1 })]],
  ['Demanda por verificar', [row({ demandKnown: false }), row({ waitingSeats: 3 })]],
  ['Sin demanda pendiente', [row({})]],
  ['Demanda cubierta', [row({}), row({ interestSeats: 1 })]],
])('the demand is summed up as "%s"', (expected, rows) => {
  expect(demandSummary(rows)).toBe(expected);
});

type Dock = Parameters<typeof nextStep>[0];
const READY = {
  selected: { id: 'unit-1' },
  selectedTrayecto: { id: 'route-1' },
  selectedZone: { id: 'zone-1', remote: true },
  approved: true,
  online: false,
  paused: false,
  hasPhoto: true,
  words: { paused: 'Reanuda desde Inicio', ready: 'Ir al Inicio para conectar' },
  onProfile: () => 'perfil',
  onGoHome: () => 'inicio',
  onOpenOperation: () => 'operación',
} as unknown as Dock;

test.each<[Partial<Dock>, string, string | undefined]>([
  [{}, 'Ir al Inicio para conectar', 'inicio'],
  [{ hasPhoto: false, selectedTrayecto: null }, 'Agregar foto para operar', 'perfil'],
  [{ online: true, hasPhoto: false }, 'Volver al mapa', 'operación'],
  [{ paused: true }, 'Reanuda desde Inicio', 'inicio'],
  [{ approved: false }, 'Selecciona un trayecto', undefined],
  [{ selected: null }, 'Selecciona un trayecto', undefined],
])('with %j the next step is "%s"', (changes, label, way) => {
  const step = nextStep({ ...READY, ...changes });
  expect([step.label, step.onPress?.()]).toEqual([label, way]);
});
