import { isAtWork } from '@/driver/dispatch/unitStatus';
import { usableUnits } from '@/driver/home/driverProfile';

import { chosenDirection, chosenUnit, isTrayectoAllowed, requirementsOf } from '../figures';
import { isBusy, useActions, useDay } from './context';
import { Box, Button, Choice, Heading, Note, Warning } from './pieces';

/** Here the driver prepares and starts a workday. */
export function SetupPanel() {
  const { start, chooseUnit, chooseTrayecto, toggleAir, askForPosition } = useActions();
  const busy = useDay(isBusy);
  const units = useDay(({ profile }) => usableUnits(profile));
  const unit = useDay(chosenUnit);
  const trayectos = useDay((state) => state.trayectos);
  const routeId = useDay((state) => state.routeId);
  const isAllowed = useDay(isTrayectoAllowed);
  const direction = useDay(chosenDirection);
  const air = useDay((state) => state.airConditioning);
  const isAsked = useDay((state) => state.gpsRequested);
  const isHeld = useDay(({ claim }) => claim === 'held');
  const missing = useDay(requirementsOf);
  const isRunning = useDay(({ operation }) => isAtWork(operation?.unit));
  return (
    <>
      <Heading>Preparar jornada</Heading>
      {units.map(({ id, code, plate }) => (
        <Choice
          key={id}
          title={`${code || 'Unidad'} · ${plate || ''}`}
          selected={id === unit?.id}
          disabled={busy}
          onPress={() => chooseUnit(id)}
        />
      ))}
      {!unit && <Note>No tienes una unidad autorizada.</Note>}
      <Heading>Trayectos habilitados</Heading>
      {trayectos.map((trayecto) => (
        <Choice
          key={trayecto.id}
          title={trayecto.name}
          selected={trayecto.id === routeId}
          disabled={busy}
          onPress={() => chooseTrayecto(trayecto)}
        />
      ))}
      {!isAllowed && <Warning>Selecciona un trayecto habilitado.</Warning>}
      <Note>
        {direction
          ? `Sentido inicial: hacia ${direction.zone?.name} · Toca el trayecto para cambiar.`
          : 'Toca un trayecto para elegir el sentido inicial.'}
      </Note>
      {unit?.hasAirConditioning && (
        <Choice
          title={air ? 'Con aire acondicionado' : 'Sin aire acondicionado'}
          selected={air}
          disabled={busy}
          onPress={toggleAir}
        />
      )}
      <Button
        kind="quiet"
        icon="locate"
        label={isAsked ? 'Reintentar ubicación' : 'Activar ubicación y pantalla'}
        disabled={!isHeld || busy}
        onPress={askForPosition}
      />
      {missing.length > 0 && (
        <Box title="Requisitos para iniciar" lines={missing.map((text) => `• ${text}`)} />
      )}
      <Button
        large
        icon="navigate"
        label="Iniciar jornada"
        disabled={busy || missing.length > 0 || isRunning}
        onPress={start}
      />
      <Note>
        Mantén la pantalla encendida y la aplicación visible. No abras otra sesión de operación en
        Android.
      </Note>
    </>
  );
}
