export const PASSENGER_TERMS = `
Estos términos explican qué puedes esperar de Kelto cuando viajas como pasajero y qué espera Kelto de ti. Al aceptarlos, los haces parte de tu relación con el servicio.

1. Qué es Kelto

Kelto conecta a pasajeros con conductores autorizados que recorren trayectos urbanos compartidos en autobuses, busetas, vans y carros por puesto. Kelto organiza la solicitud, la información del recorrido y el pago. El transporte lo presta cada conductor con su unidad, dentro del trayecto que tiene autorizado.

2. Tu cuenta

Para viajar necesitas una cuenta con tu nombre, un correo y un teléfono reales. La cuenta es personal: no la prestes ni compartas tu contraseña. Si crees que otra persona entró en ella, cambia la contraseña y cierra todas las sesiones desde la página de seguridad. Para usar Kelto sin un adulto responsable debes tener 18 años o más. Los menores de edad viajan acompañados, y el adulto que hace la solicitud responde por ellos.

3. Solicitudes y puestos

Cuando pides un viaje, reservas la cantidad de puestos que indicas. Antes de confirmar ves el precio, el punto de encuentro y el lugar de bajada. Un conductor puede aceptar tu solicitud o dejarla pasar; Kelto no garantiza que siempre haya una unidad disponible. Debes estar en el punto de encuentro cuando la unidad llegue. El conductor espera dos minutos desde su llegada; después puede registrar que no te presentaste y continuar su recorrido.

Puedes cancelar sin costo mientras no hayas abordado. Las cancelaciones repetidas y las ausencias bajan tu reputación.

4. Precio y pago

Cada trayecto tiene un precio por puesto, que se muestra en dólares, con su equivalente en bolívares a la tasa indicada en la aplicación. De noche, en días feriados o con aire acondicionado puede ser mayor. Un viaje privado cuesta lo mismo que cuatro puestos. Recogerte o dejarte fuera del trayecto puede tener un cargo adicional, que siempre ves antes de aceptar.

Puedes pagar con tu saldo Kelto, por Pago Móvil o en efectivo. Si pagas con saldo, el importe se reserva al pedir el viaje y se cobra cuando abordas. Si el viaje se cancela antes de abordar, el dinero vuelve completo a tu saldo. Un viaje que queda sin pagar aparece como pendiente y debes regularizarlo. Con un viaje por Pago Móvil sin pagar no puedes eliminar tu cuenta, y con dos tampoco pedir otro de esa forma, hasta que los pagues.

5. Saldo y recargas

El saldo sirve para pagar viajes dentro de Kelto. Una recarga se acredita cuando el banco confirma la transferencia. Revisa el monto y los datos antes de transferir. Si transferiste y el saldo no aparece, repórtalo desde la misma orden o escribe a soporte. El dinero que llega tarde no se pierde: paga el viaje que debías o se suma a tu saldo.

Si invitas a alguien y completa su primer viaje pagado con saldo o por Pago Móvil, Kelto paga tu próximo viaje con saldo, también si no te queda saldo. El viaje gratis solo se consume si ese viaje termina. Lo que añada un cambio de parada lo pagas tú. Cada persona cuenta una sola vez como invitada. Con un mismo conductor se cumplen hasta tres invitaciones por semana; las demás se cumplen con un viaje posterior, con otro conductor o en otra semana.

6. Conducta a bordo

Trata con respeto al conductor y a los demás pasajeros. No se permite fumar, consumir alcohol, transportar sustancias ilegales o armas, ni dañar la unidad. Usa el cinturón cuando el asiento lo tenga. El equipaje debe caber sin ocupar un puesto que no reservaste. El conductor puede negarse a llevar a quien ponga en riesgo la seguridad de los demás.

7. Seguridad

El botón SOS abre un caso urgente con soporte y muestra tu contacto de emergencia. No sustituye a los servicios de emergencia: ante un peligro inmediato, llama primero al 911. Cuando un conductor acepta tu solicitud, Kelto usa tu ubicación para comprobar que se encontraron y dónde termina el viaje. Espéralo en el punto de encuentro.

8. Calificaciones y reclamos

Después de cada viaje puedes calificar al conductor. Califica con honestidad y sin ofensas. Los reclamos por cobros, desvíos u objetos olvidados se atienden en soporte; escribe dentro de los siete días siguientes al viaje para que podamos revisar sus datos.

9. Responsabilidad

Kelto responde por el funcionamiento de la aplicación y por el manejo correcto de tu dinero y de tus datos. Las demoras por tráfico, clima, cierres de vías o fallas mecánicas pueden ocurrir y no dan derecho a indemnización, salvo que la ley disponga otra cosa. Nada en estos términos limita los derechos que la ley te reconoce como usuario.

10. Suspensión y cierre

Podemos suspender una cuenta ante fraude, agresiones o deudas sin pagar, y te diremos el motivo. Tú puedes eliminar tu cuenta cuando quieras, siempre que no tengas un viaje en curso, una recarga o un pago abierto o en revisión, ni dinero que debas a Kelto.

11. Cambios

Si estos términos cambian de forma importante, la aplicación te mostrará la nueva versión y te pedirá aceptarla antes de tu próximo viaje. Se aplican las leyes de la República Bolivariana de Venezuela.
`;
