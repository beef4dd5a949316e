import { createRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import { directionsOf } from '@/backend/town/trayectos';
import { lastSeen } from '@/backend/units/lastSeen';
import { pastDaysOf } from '@/backend/units/workdays';
import { PREFERRED_MODE_KEY, TOKEN_KEY } from '@/core/storage/keys';
import { pointAlong } from '@/domain/geometry';

import { flow, type Stage, until } from '../flow';

const [there] = directionsOf('trayecto-t-01');
const line = there?.line ?? [];
const END = there?.trayecto.lengthMeters ?? 0;
const UNIT = 'unidad-mixta';
const FARE_CENTS = 75;
const COMMISSION_CENTS = 15;

const SECOND = 1000;
const MINUTE = 60 * SECOND;

/**
 * Everything that can happen to a phone in the street, during one workday. The phone's clock is
 * always wrong. The connection is cut when the service has done what the driver asked for, before
 * the phone hears of it.
 */
flow(
  'an hour at work: nothing is lost, doubled, or shown as live when it is old',
  async (stage) => {
    const { service, memory, time, pass } = stage;
    const { token } = await stage.signIn('mixta');
    memory.secure.set(PREFERRED_MODE_KEY, 'driver');
    const owed = owedCents(stage);
    time.setWrongBy(2 * MINUTE);
    let run = stage.start();
    const { stand, drive } = carOf(stage, () => run);
    const isShown = (text: string) => run.views.texts().includes(text);

    async function loseAnswer(path: string, ms: number, ...labels: string[]) {
      run.network.cutAfter(path);
      await run.tap(...labels);
      await until(`the cut after ${path}`, () => !run.network.isConnected());
      await pass(ms);
      expect(isShown('Sin red')).toBe(true);
      run.network.setConnected(true);
      await pass(20 * SECOND);
      expect(isShown('Sin red')).toBe(false);
    }

    stand(0);
    run.views.open();
    await run.tap('Ver qué falta para conectarte', 'Hacia Tipuro');
    await run.sees('Desliza para conectar');
    run.views.activate('Desliza para conectar');
    await run.tap('Operar sin aire');
    await run.sees('DISPONIBLE');
    const startedAt = service.clock.now();
    await run.tap('Abrir viaje en curso');
    await run.sees('TRAYECTORIA ACTIVA');
    await pass(20 * MINUTE);
    expect(memory.secure.get(TOKEN_KEY)).not.toBe(token);

    const first = ask(stage, 'pasajera', 1000);
    await loseAnswer('/accept', 2 * SECOND, 'Agregar al recorrido');
    await drive(1000);
    await loseAnswer('/arrive', 30 * SECOND, 'Llegué', 'Sí, avisar');
    await run.tap('Se montó', 'Sí, está a bordo');
    await run.tap('Pasajera Kelto, 1 puestos, Pendiente de cobro', 'Registrar cobro recibido');
    await loseAnswer('/payment/confirm', 30 * SECOND, 'Confirmar que recibí el pago');
    await run.sees('Pasajera Kelto, 1 puestos, Pago confirmado');

    // Three minutes without a connection. In the meantime, the offer that the driver sees expires.
    await drive(1500);
    const missed = ask(stage, 'sinunidad', 3000);
    await run.sees('Agregar al recorrido');
    run.network.setConnected(false);
    await drive(1950);
    expect([missed.status, signalOf(stage)]).toEqual(['EXPIRED', 'STALE']);
    expect([isShown('Sin red'), isShown('Agregar al recorrido')]).toEqual([true, false]);
    const second = ask(stage, 'sinfoto', 4000);
    run.network.setConnected(true);
    await run.tap('Agregar al recorrido');
    await until('the second passenger', () => second.status === 'MATCHED');
    expect(signalOf(stage)).toBe('LIVE');

    await stage.restart();
    await drive(2500);

    // The system ends the app, and wakes it for positions without a screen.
    time.setWrongBy(-2 * MINUTE);
    run = stage.start();
    await drive(4000);
    expect(signalOf(stage)).toBe('LIVE');
    run.views.open();
    await run.tap('Abrir viaje en curso', 'Llegué', 'Sí, avisar', 'Se montó', 'Sí, está a bordo');
    await run.sees('Pasajeros a bordo');
    await drive(END);
    await loseAnswer('/complete', 2 * SECOND, 'Llegué', 'Bajó', 'Ya bajó');
    await run.tap('Bajó', 'Ya bajó', 'Sí, recibí el pago');
    // The journey changes its direction by itself as soon as nobody is aboard.
    await run.sees('Hacia Centro');
    await run.tap('Volver');
    await run.sees('Desliza para desconectar');
    run.views.activate('Desliza para desconectar');
    await run.sees('FUERA DE LÍNEA');

    const { world, clock } = service;
    const { activeMs = 0, motion } = pastDaysOf(world, unitOf(stage)).at(-1) ?? {};
    const workedMs = clock.now() - startedAt;
    expect(workedMs).toBeGreaterThan(60 * MINUTE);
    expect(Math.abs(activeMs - workedMs)).toBeLessThan(10 * SECOND);
    expect(motion).toMatchObject({ legs: 1, offRouteMeters: 0, unclassifiedMeters: 0 });
    expect(motion?.totalMeters).toBeCloseTo(END, 0);
    const paid = { status: 'COMPLETED', paymentStatus: 'PAID' };
    expect(world.ridesOfUnit(UNIT).filter(({ createdAt }) => createdAt >= startedAt)).toMatchObject(
      [first, second].map(({ id }) => ({ id, ...paid })),
    );
    expect(owedCents(stage) - owed).toBe(2 * COMMISSION_CENTS);
    expect(world.ledger.balances().reduce((sum, [, cents]) => sum + cents, 0)).toBe(0);
  },
);

function unitOf({ service }: Stage) {
  const unit = service.world.units.get(UNIT);
  if (!unit) throw new Error('The town has lost a unit.');
  return unit;
}

/** Whether passengers see the unit's position as live or as outdated. */
const signalOf = (stage: Stage) => lastSeen(stage.service.world, unitOf(stage))?.signal;

const owedCents = ({ service }: Stage) => -service.world.ledger.balance('driver/cuenta-mixta');

/** Makes somebody on the trayecto ask for a ride to its end. */
function ask({ service }: Stage, who: string, meters: number) {
  const place = { ...pointAlong(line, meters), label: `Parada ${meters}` };
  const wishes = sampleRide({ origin: place, meetingPoint: place, fareUsdCents: FARE_CENTS });
  return createRide(service.world, `cuenta-${who}`, wishes);
}

/** The vehicle that has the phone in it, in slow traffic. */
function carOf({ pass }: Stage, phone: () => ReturnType<Stage['start']>) {
  let meters = 0;
  function stand(at: number, speed = 0) {
    meters = at;
    const { lat, lng } = pointAlong(line, at);
    phone().expo.moveTo({ latitude: lat, longitude: lng, speed });
  }
  return {
    stand,
    async drive(to: number) {
      while (meters < to) {
        stand(Math.min(to, meters + 25), 2.5);
        await pass(10 * SECOND);
      }
      stand(to);
      await pass(5 * SECOND);
    },
  };
}
