export const DRIVER_TERMS = `
Estos términos regulan tu actividad como conductor en Kelto. Léelos completos: explican cómo trabajas, cómo cobras y qué compromisos asumes con los pasajeros.

1. Relación con Kelto

Kelto te ofrece una aplicación para organizar tu jornada, recibir solicitudes de pasajeros y llevar tus cuentas. Prestas el transporte por tu cuenta, con tu unidad y en los horarios que elijas. Estos términos no crean una relación laboral ni te obligan a aceptar solicitudes.

2. Requisitos

Para conducir necesitas una postulación aprobada, licencia vigente del grado que exige tu vehículo, certificado médico, documentos de la unidad al día y el seguro de responsabilidad civil que manda la ley. Los datos y las fotos que envías deben ser reales y actuales. Avísanos cuando cambien. La cuenta es personal: nadie más puede conducir con ella.

3. Trayectos autorizados

Solo puedes trabajar en los trayectos que tienes autorizados. Durante la jornada sigues la línea publicada y te desvías únicamente cuando la aplicación planifica una recogida o una bajada fuera de ella, o cuando la vía está cerrada. En ese caso reporta la incidencia.

4. Tu jornada

Al iniciar la jornada compartes la ubicación de la unidad con Kelto y con los pasajeros, también con la aplicación en segundo plano. La ubicación deja de compartirse cuando finalizas la jornada. Mantén las notificaciones activas para recibir pasajeros. No puedes finalizar mientras tengas pasajeros asignados o a bordo.

5. Solicitudes y pasajeros

Aceptar una solicitud es un compromiso: ve al punto de encuentro, registra tu llegada y espera al menos dos minutos antes de marcar una ausencia. Registra la subida y la bajada de cada pasajero en el momento en que ocurren. No puedes rechazar a una persona por su origen, edad, sexo, religión, opinión o discapacidad.

6. Precios y cobros

Los precios son los que muestra la aplicación. No puedes pedir un importe distinto ni cobrar dos veces un viaje. Cuando el pasajero paga en efectivo, confirma el monto exacto que recibiste. Cuando no paga, regístralo así: el viaje quedará pendiente y podrás reportarlo.

7. Comisión, saldo y deuda

Kelto descuenta una comisión de cada viaje terminado y pagado, según tu nivel. En los viajes con saldo o Pago Móvil, tu parte se acredita en tu cuenta y se liquida los lunes, miércoles y viernes en horario de oficina. En los viajes en efectivo tú recibes todo el dinero y la comisión se suma a tu deuda con Kelto. Si la deuda llega al límite de tu nivel, dejarás de recibir solicitudes hasta pagarla. La deuda se paga por Pago Móvil en Ganancias.

Mientras debas dinero a Kelto no puedes eliminar tu cuenta: paga primero la deuda. Tampoco mientras Kelto te deba ganancias, para que las recibas.

8. Seguridad

Conduce descansado y sin haber consumido alcohol ni otras sustancias. Respeta los límites de velocidad y la capacidad de la unidad. No uses el teléfono con las manos mientras conduces: las acciones de la aplicación se hacen con la unidad detenida. Ante un accidente, atiende primero a las personas, llama al 911 y luego reporta la incidencia.

9. Datos de los pasajeros

El nombre, el teléfono y la ubicación de un pasajero sirven solo para ese viaje. No los guardes, no los compartas y no contactes a nadie por otros motivos.

10. Reputación

Los pasajeros te califican, y tú a ellos. Tu nivel depende de tus viajes, tu calificación, tu puntualidad y tu antigüedad. Las recogidas incumplidas y las cancelaciones lo afectan.

11. Suspensión

Podemos suspender tu cuenta de conductor por documentos vencidos, fraude, agresiones, conducción peligrosa o incumplimientos repetidos. Te diremos el motivo y podrás responder por soporte. El dinero que ya ganaste sigue siendo tuyo y se liquida después de descontar tu deuda.

12. Cambios

Cuando estos términos cambien de forma importante, la aplicación te pedirá aceptar la nueva versión antes de tu próxima jornada. Se aplican las leyes de la República Bolivariana de Venezuela.
`;
