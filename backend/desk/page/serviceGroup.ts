import { actions } from './actions';
import { element, group } from './elements';
import { askAsPhone, ownEmail, pull } from './service';

const STEPS = {
  MATCH: 'Aceptar',
  ARRIVE: 'Llegar',
  BOARD: 'Subir',
  COMPLETE: 'Terminar',
  CANCEL: 'Cancelar',
  MISSED: 'Pasar de largo',
  DETOUR: 'Desviarse',
};

/**
 * Makes the service do things for the signed-in passenger. They are saved like real ones, and lead
 * to the same notifications.
 */
export function serviceGroup(): HTMLElement {
  const { action, refusal } = actions();
  return group(
    'Viaje y avisos',
    element(
      'div',
      { className: 'row' },
      action('Pedir viaje', async () => pull('rides', { email: await ownEmail() })),
      ...Object.entries(STEPS).map(([step, text]) =>
        action(text, async () => pull(`rides/${await ownRide()}`, { step })),
      ),
      action('Aviso del servicio', sendNotice),
    ),
    refusal,
  );
}

async function ownRide(): Promise<string> {
  const ride = await askAsPhone<{ id: string }>('/client/ride-requests/active');
  if (!ride) throw new Error('No hay un viaje en curso.');
  return ride.id;
}

const sendNotice = async () =>
  pull('notices', {
    email: await ownEmail(),
    type: 'WARNING',
    title: 'Lluvia en el centro',
    message: 'Algunas unidades tardan más de lo habitual.',
  });
