import type { ComponentType } from 'react';

import type { showKeltoAlert, showKeltoConfirm } from '@/core/ui/dialogs';
import type { DriverUnit } from '@/domain/units';
import type { TrayectoMapProps } from '@/driver/maps/TrayectoMapModal';

import type { Signal } from './dashboard/figures';
import type { DockWords } from './trayectos/OperateDock';
import type { SelectUnit } from './work/choices';
import type { AtWorkAlert } from './work/homeAlerts';
import type { StoreWith } from './work/homeStore';
import type { HomeData } from './work/useHomeData';

export type HomeStore = StoreWith<HomeWays>;

export interface ConnectProps {
  data: HomeData;
  home: HomeStore;
  /** Opens the operation screen. */
  onOperate: () => void;
}

/**
 * The differences between the home on phones and in browsers. A phone puts the unit online itself.
 * A browser leaves this to the operation screen, which has the page's position and allows only one
 * active tab.
 */
export interface HomeWays {
  selectUnit: SelectUnit;
  /** What the device does while the home is open. */
  Duties: ComponentType<{ data: HomeData; home: HomeStore }>;
  /**
   * Starts and ends the workday or, in a browser, opens the operation screen for that. Also says
   * what is still missing.
   */
  Connect: ComponentType<ConnectProps>;
  /** Shows a trayecto on the map before it is chosen. */
  TrayectoMap: ComponentType<TrayectoMapProps>;
  /** Shown above the content of the sections that scroll. */
  Notice?: ComponentType<{ data: HomeData }>;
  operationParams(data: HomeData): Record<string, string> | undefined;
  /** Whether a unit that is offline can open the operation screen, too. */
  startsAtOperation: boolean;
  readGps(unit: DriverUnit | null, now: number): { signal: Signal; text: string };
  atWorkAlert: AtWorkAlert;
  listError(data: HomeData): string;
  dockWords: DockWords;
  /** The message for a driver who wants another trayecto while the unit is at work. */
  keepsTrayecto: string;
  /** Shows "—" instead of 0 for a figure that hasn't arrived. */
  marksUnknown: boolean;
  leaving: {
    isRefused(data: HomeData): boolean;
    refusal: Parameters<typeof showKeltoAlert>[0];
    /** Asked before the driver signs out. Without a question, they sign out at once. */
    question?: Parameters<typeof showKeltoConfirm>[0];
    /** Whether signing out forgets the account even if biometrics could open it again. */
    forgetsDevice: boolean;
  };
}
