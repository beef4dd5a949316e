import { showKeltoAlert } from '@/core/ui/dialogs';
import { installation } from '@/device/installation';

/** Lets the browser install the app, or explains how to do it by hand. */
export async function install(): Promise<void> {
  if (!installation.isOffered()) return tell(byHand());
  try {
    await installation.ask();
  } catch {
    await tell(
      'Abre el menú de tu navegador y elige Instalar aplicación o Agregar a pantalla de inicio.',
    );
  }
}

const tell = (message: string) =>
  showKeltoAlert({ title: 'Instalar KELTO', message, icon: 'download-outline' });

const byHand = () =>
  installation.isAppleTouchDevice()
    ? `Abre ${installation.host()} en Safari, pulsa Compartir y selecciona Agregar a pantalla de inicio. Después abre KELTO desde su icono.`
    : `Abre ${installation.host()} en Chrome o Edge, pulsa el menú y selecciona Instalar aplicación o Agregar a pantalla de inicio. Si no aparece, puedes seguir utilizando KELTO en el navegador.`;
