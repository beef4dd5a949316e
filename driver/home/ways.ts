import type { ComponentType } from 'react';

import type { showKeltoAlert, showKeltoConfirm } from '@/core/ui/dialogs';
import type { DriverUnit } from '@/domain/units';
import type { TrayectoMapProps } from '@/driver/maps/TrayectoMapModal';

import type { Signal } from './dashboard/figures';
import type { DockWords } from './trayectos/OperateDock';
import type { SelectUnit } from './work/choices';
import type { AtWorkAlert } from './work/homeAlerts';
import type { StoreWith } from './work/homeStore';
import type { Work } from './work/useWork';

export type HomeStore = StoreWith<HomeWays>;

export interface ConnectProps {
  work: Work;
  home: HomeStore;
  /** Opens the operation's screen. */
  onOperate: () => void;
}

/**
 * In what the homes of phone and browser differ. The phone itself brings the unit on line; a browser
 * leaves that to the operation's screen, which holds the page's position and its one active tab.
 */
export interface HomeWays {
  selectUnit: SelectUnit;
  /** What the device sees to while the home is open. */
  Duties: ComponentType<{ work: Work; home: HomeStore }>;
  /** Begins and ends the day, and says what is missing for it. */
  Connect: ComponentType<ConnectProps>;
  /** A trayecto's line, before it is chosen. */
  TrayectoMap: ComponentType<TrayectoMapProps>;
  /** Above the content of the sections that scroll. */
  Notice?: ComponentType<{ work: Work }>;
  operationParams(work: Work): Record<string, string> | undefined;
  /** The way to the operation's screen is also open to a unit that is off line. */
  startsAtOperation: boolean;
  readGps(unit: DriverUnit | null, now: number): { signal: Signal; text: string };
  atWorkAlert: AtWorkAlert;
  listError(work: Work): string;
  dockWords: DockWords;
  /** Told to a driver who wants another trayecto while the unit works. */
  keepsTrayecto: string;
  /** A figure that hasn't come is "—", not 0. */
  marksUnknown: boolean;
  leaving: {
    isRefused(work: Work): boolean;
    refusal: Parameters<typeof showKeltoAlert>[0];
    /** Asked before the driver leaves; without a question they leave at once. */
    question?: Parameters<typeof showKeltoConfirm>[0];
    /** Signing out forgets the account also where a finger would open the session again. */
    forgetsDevice: boolean;
  };
}
