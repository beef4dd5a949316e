export const PRIVACY_POLICY = `
Esta política explica qué datos usa Kelto, para qué los usa y qué puedes decidir sobre ellos.

1. Datos que nos das

Al registrarte nos das tu nombre, correo, teléfono, ciudad y una contraseña, que guardamos de forma que nadie pueda leerla. Puedes añadir tu foto, cédula, fecha de nacimiento, dirección y un contacto de emergencia. Si te postulas como conductor, también recibimos los datos y las fotos de tu licencia y de tu vehículo, y la cuenta donde cobras.

2. Datos que se generan al usar el servicio

Guardamos tus viajes, pagos, recargas, calificaciones y mensajes a soporte. Guardamos además un identificador de tu teléfono para enviarte notificaciones y las sesiones que tienes abiertas.

3. Tu ubicación

Como pasajero, usamos tu ubicación para mostrarte unidades cercanas y calcular tu viaje. Cuando un conductor acepta tu solicitud, la usamos hasta que te bajas o se cancela el viaje, para comprobar que se encontraron y dónde termina el viaje. Mientras esperas al conductor, la recibimos también en segundo plano si lo permites. Puedes permitirla solo mientras usas la aplicación.

Como conductor, usamos la ubicación de tu unidad durante la jornada, también en segundo plano, para mostrarla a los pasajeros, calcular llegadas y medir tus recorridos. Fuera de la jornada no la recibimos.

4. Para qué usamos los datos

Los usamos para organizar los viajes, cobrar y pagar, cuidar la seguridad, atender reclamos, prevenir fraudes y cumplir la ley. No vendemos tus datos ni los usamos para mostrarte publicidad de terceros.

5. Con quién los compartimos

Los conductores a quienes ofrecemos tu viaje ven tu nombre, dónde te subes y dónde te bajas. El que lo acepta ve también tu foto y tu teléfono. El pasajero ve el nombre, la foto, el teléfono y la unidad de su conductor, con la foto frontal del vehículo que este envió en su postulación. Las demás fotos del vehículo y las de la licencia son privadas. El público ve en el mapa la unidad y el nombre de su conductor, sin teléfonos. Si llegaste por una invitación, quien te invitó ve tu nombre, cuándo te registraste y cuándo hiciste tu primer viaje pagado con saldo o por Pago Móvil. Los bancos reciben lo necesario para procesar un pago. Entregamos datos a una autoridad únicamente cuando la ley nos obliga.

6. Cuánto tiempo los guardamos

Conservamos tu perfil mientras tengas la cuenta. Los registros de dinero se guardan durante el plazo que exige la ley, sin tu nombre si ya eliminaste la cuenta. Tus viajes, calificaciones y mensajes a soporte también quedan entonces sin tu nombre. Si llegaste por una invitación, guardamos un código que permite reconocer tu correo, tu teléfono y tu documento, pero no leerlos. Lo conservamos aunque los cambies o elimines tu cuenta, para que nadie cuente dos veces como invitado. Si una liquidación va en camino a tu banco, conservamos sus datos de cobro hasta que llegue. Las posiciones que recibimos durante un viaje se borran cuando este termina. De cada viaje guardamos dónde empezó y dónde terminó y, si pediste ayuda, dónde estaba el vehículo.

7. Tus derechos

Puedes ver y corregir tus datos en tu perfil, quitar tu foto, apagar las notificaciones, cerrar todas tus sesiones y eliminar tu cuenta. Si quieres una copia de tus datos o tienes una duda, escribe a soporte desde la aplicación.

8. Seguridad

Las contraseñas se guardan cifradas, las sesiones vencen y el acceso interno está limitado a quien lo necesita. Si ocurre un incidente que afecte tus datos, te avisaremos y te diremos qué hacer.

9. Cambios

Esta política puede cambiar. La versión vigente está siempre en tu perfil de pasajero, en Privacidad y términos.
`;
