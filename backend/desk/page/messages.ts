/** An example of a message such as the service sends. Its data decides what a tap opens. */
export interface Example {
  /**
   * The name labels the button on the control page, while the title and body go to the phone.
   */
  name: string;
  title: string;
  body: string;
  data: Record<string, string>;
}

/**
 * The order of the values counts, as all of them are strings and the compiler wouldn't notice two
 * that were swapped.
 */
type Row = [name: string, title: string, body: string, type: string, notificationCategory?: string];

/**
 * Takes the audience first, so that the result can be passed to `map`. Without a category the
 * spread adds nothing and the key is absent: the fare row gives targetMode PASSENGER, type
 * FARE_CHARGE and notificationCategory PAYMENTS.
 */
const addressedTo =
  (targetMode: 'PASSENGER' | 'DRIVER') =>
  ([name, title, body, type, notificationCategory]: Row): Example => ({
    name,
    title,
    body,
    data: { targetMode, type, ...(notificationCategory && { notificationCategory }) },
  });

export const passengerMessages = (
  [
    [
      'Viaje aceptado',
      'Tu Kelto va en camino',
      'Conductora Kelto aceptó tu solicitud.',
      'RIDE_MATCHED',
      'SHARED_RIDE',
    ],
    [
      'Kelto cerca',
      'Tu Kelto está cerca',
      'Acércate al punto de encuentro.',
      'DRIVER_NEAR',
      'SHARED_RIDE',
    ],
    ['Pasaje', 'Confirma tu pasaje', 'Bs 27,38', 'FARE_CHARGE', 'PAYMENTS'],
    ['Reembolso', 'Devolvimos tu dinero', 'Bs 27,38', 'REFUND', 'SHARED_RIDE_REFUND'],
    ['Recarga', 'Recarga acreditada', 'Bs 365,00', 'RECHARGE_PAID', 'RECHARGES'],
    ['Soporte', 'Soporte respondió', 'Ya revisamos tu caso.', 'SUPPORT_REPLY', 'SUPPORT'],
  ] satisfies Row[]
).map(addressedTo('PASSENGER'));

/**
 * These rows have no category. `notificationGroup` adds a `unitId` to their data when it sends
 * them, since the unit depends on who is signed in.
 */
export const driverMessages = (
  [
    ['Nueva solicitud', 'Nueva solicitud', 'Avenida Bolívar → Tipuro', 'KELTO_CANDIDATE'],
    ['Pasajero asignado', 'Pasajero asignado', 'Avenida Bolívar, Centro', 'PASSENGER_ASSIGNED'],
    ['Pide parada', 'Parada solicitada', 'Un pasajero quiere bajar pronto.', 'JOURNEY_UPDATED'],
  ] satisfies Row[]
).map(addressedTo('DRIVER'));
