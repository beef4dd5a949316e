import type { TrackedUnit, UnitArrival } from '@/domain/corridors';
import type { DemoSession, RideRequest } from '@/domain/rides';
import type { HomeAnswers } from '@/passenger/maps/answers';

import { availabilityLine } from './availability';
import { FIRST_CHOICES } from './choices';
import { arrival, inputs, NOW, ROUTE, unit } from './fixtures';
import { directionToShow, type HomeInputs, homeState } from './homeState';

const seen = (secondsAgo: number) => new Date(NOW - secondsAgo * 1000).toISOString();
const withAnswers = (changes: Partial<HomeAnswers>) => ({ answers: changes as HomeAnswers });

/** Whether the passenger can request a seat in the only vehicle. */
function canRequest(
  vehicle: Partial<TrackedUnit> & { meters?: number } = {},
  row: Partial<UnitArrival> = {},
  changes: Partial<HomeInputs> & { metersNorth?: number } = {},
) {
  const { meters = -800, ...fields } = vehicle;
  const choices = { ...FIRST_CHOICES, unitId: 'a' };
  return homeState(
    inputs([unit('a', meters, fields)], [arrival('a', 2, row)], { choices, ...changes }),
  ).canRequest;
}

test('the passenger can only request a seat in a vehicle that is really coming', () => {
  expect(canRequest()).toBe(true);
  expect(canRequest({ meters: 0 })).toBe(true);
  // At a terminal, the passenger and the vehicle are in the same place, and neither position is
  // exact.
  expect(canRequest({ meters: 25 })).toBe(true);
  expect(canRequest({ meters: 35 })).toBe(false);
  expect(canRequest({ meters: 75, speed: 0 })).toBe(true);
  expect(canRequest({ meters: 85, speed: 0 })).toBe(false);
  expect(canRequest({ lastSeenAt: seen(45) })).toBe(true);
  expect(canRequest({ lastSeenAt: seen(46) })).toBe(false);
  expect(canRequest({ lastSeenAt: seen(-11) })).toBe(false);
  expect(canRequest({ quickAvailable: false })).toBe(false);
  expect(canRequest({ seatsAvailable: 0 })).toBe(false);
  expect(canRequest({ targetZoneId: 'zona-centro' })).toBe(false);
  expect(canRequest({}, { canReceive: false })).toBe(false);
  expect(canRequest({}, { etaMinutes: null })).toBe(false);
  expect(canRequest({}, {}, { metersNorth: 2490 })).toBe(true);
  expect(canRequest({}, {}, { metersNorth: 2510 })).toBe(false);
  // After a round, the line passes the passenger once more.
  const later = { roadDistanceMeters: 5000, lastSeenAt: seen(10) };
  expect(canRequest({ meters: 900 }, later)).toBe(true);
  expect(canRequest({ meters: 900 }, { ...later, roadDistanceMeters: 900 })).toBe(false);
  expect(canRequest({ meters: 900 }, { ...later, lastSeenAt: seen(60) })).toBe(false);
});

test('a passenger can’t request a second ride, nor while it is unknown whether they have one', () => {
  const searching = { status: 'SEARCHING', expiresAt: seen(-60) } as RideRequest;
  const runOut = { ...searching, expiresAt: seen(1) };
  expect(canRequest({}, {}, withAnswers({ isRideKnown: false }))).toBe(false);
  expect(canRequest({}, {}, withAnswers({ ride: searching }))).toBe(false);
  expect(canRequest({}, {}, withAnswers({ ride: runOut }))).toBe(true);
});

test('the next vehicle is the service’s choice or, if that can’t come, the first to arrive', () => {
  const units = ['a', 'b', 'c'].map((id) => unit(id, -500));
  const next = (rows: UnitArrival[], nextUnitId: string) => {
    const approach = { route: ROUTE, accessDirectionId: 'ida', units: rows, nextUnitId };
    return homeState(inputs(units, [], withAnswers({ approach }))).next?.id;
  };
  expect(next([arrival('a', 4), arrival('b', 10), arrival('c', 3)], 'b')).toBe('b');
  expect(next([arrival('a', 4), arrival('b', null), arrival('c', 3)], 'b')).toBe('c');
  expect(
    next([arrival('a', 3), arrival('b', 3, { seatsAvailable: 0 }), arrival('c', 3)], 'b'),
  ).toBe('a');
});

test('where a direction ends, the home shows the other one, unless the passenger chose this one', () => {
  const approach = { route: ROUTE, accessDirectionId: 'ida', endsHere: true };
  const direction = { routeId: ROUTE.id, targetZoneId: 'zona-juncal' };
  const onward = (choices: object, answers: object = {}) =>
    homeState(
      inputs([], [], {
        choices: { ...FIRST_CHOICES, ...choices },
        ...withAnswers({ approach, ...answers }),
      }),
    ).onward;
  const back = { routeId: ROUTE.id, targetZoneId: 'zona-centro' };
  expect(onward({})).toEqual(back);
  expect(onward({ direction })).toBeUndefined();
  // The home chose this direction itself at the other end, before the passenger rode here.
  expect(onward({ direction, hasTurned: true })).toEqual(back);
  expect(onward({ direction, chosenAt: { latitude: 9.8, longitude: -63.17 } })).toEqual(back);
  expect(onward({}, { isApproachFormer: true })).toBeUndefined();
  expect(onward({}, { ride: { status: 'PICKED_UP' } as RideRequest })).toBeUndefined();
});

test('the next vehicle is one that the passenger can reach on foot in time', () => {
  const { lat, lng } = unit('x', 0);
  const corridorAccess = { outsideCorridor: true, walkingMinutes: 5, point: { lat, lng } } as never;
  // The vehicle's minutes are rounded down, those of the walk up.
  const rows = [arrival('a', 3), arrival('b', 4)];
  const approach = { route: ROUTE, accessDirectionId: 'ida', units: rows, corridorAccess };
  const home = (metersNorth: number) =>
    homeState(
      inputs([unit('a', -500), unit('b', -1500)], [], {
        metersNorth,
        ...withAnswers({ approach: { ...approach, nextUnitId: 'a' } }),
      }),
    );
  expect(home(400).next?.id).toBe('b');

  // Beyond walking distance, there are no vehicles, no walk and no trayecto.
  const far = home(3000);
  expect(far).toMatchObject({ isFar: true, next: undefined, visibleUnits: [], lines: [] });
  expect(far.shown).toMatchObject({ route: undefined, isOutsideCorridor: false });
  const idle = { isAsking: false, hasFailed: false, isFiltered: false };
  expect(availabilityLine(far, idle)).toBe('Kelto aún no llega a tu zona');
});

test('a chosen direction only counts near the place where it was chosen', () => {
  const other = { ...ROUTE, id: 'otra' };
  const home = (nearest: typeof ROUTE, metersSince: number, metersNorth = 0, hoursSince = 0) => {
    const point = { lat: unit('x', 0).lat, lng: unit('x', 0).lng };
    const corridorAccess = { outsideCorridor: true, point } as never;
    const approach = { route: ROUTE, accessDirectionId: 'ida', units: [], corridorAccess };
    const flows = { units: [unit('a', -500)], flows: [{ id: 'f', route: nearest }] };
    const base = inputs([], [], { metersNorth, ...withAnswers({ approach, flows }) });
    const { latitude, longitude } = base.position;
    const chosenAt = { latitude: latitude - metersSince / 111_195, longitude };
    const direction = { routeId: ROUTE.id, targetZoneId: 'zona-juncal' };
    const chosenSince = base.now - hoursSince * 3_600_000;
    return homeState({ ...base, choices: { ...FIRST_CHOICES, direction, chosenAt, chosenSince } });
  };
  expect(home(ROUTE, 1000).hasLeftLine).toBe(false);
  // This is the way home of the evening before.
  expect(home(ROUTE, 1000, 0, 13).hasLeftLine).toBe(true);
  expect(home(other, 290).hasLeftLine).toBe(false);
  expect(home(other, 310).hasLeftLine).toBe(true);
  // Far from the chosen trayecto, there may be another one. The vehicles stay visible until the
  // service has answered.
  const far = home(ROUTE, 3000, 3000);
  expect(far).toMatchObject({ hasLeftLine: true, isFar: false });
  expect(far.visibleUnits).toHaveLength(1);
});

test('during a ride, only its own vehicle and its own direction count', () => {
  const units = [unit('a', -300), unit('b', -900)];
  const ride = {
    status: 'MATCHED',
    pickupMode: 'WALK_TO_PICKUP',
    quickTarget: { routeId: ROUTE.id, targetZoneId: 'zona-juncal' },
    matchedJourney: { unit: { id: 'b' } },
  } as RideRequest;
  const during = (changes: Partial<RideRequest>, minutes: number | null = 3) => {
    const corridorAccess = { outsideCorridor: true } as never;
    const rows = [arrival('a', 1), arrival('b', minutes, { seatsAvailable: 0 })];
    const approach = { route: ROUTE, accessDirectionId: 'ida', units: rows, corridorAccess };
    const answers = { approach, ride: { ...ride, ...changes } };
    // The direction that the passenger looked at before the ride doesn't count.
    const direction = { routeId: ROUTE.id, targetZoneId: 'zona-centro' };
    const choices = { ...FIRST_CHOICES, direction };
    return homeState(inputs(units, [], { choices, ...withAnswers(answers) }));
  };
  const idle = { isAsking: false, hasFailed: false, isFiltered: false };
  const waiting = during({});
  expect(waiting.selectedUnit?.id).toBe('b');
  expect(waiting.shown.isOutsideCorridor).toBe(true);
  expect(availabilityLine(waiting, idle)).toBe('Tu Kelto · 3 min');
  const lastSeenAt = new Date(NOW - 120_000).toISOString();
  const silent = { unit: { id: 'b', lastSeenAt } } as RideRequest['matchedJourney'];
  expect(
    [{}, { matchedJourney: silent }].map((how) => availabilityLine(during(how, null), idle)),
  ).toEqual(['Tu Kelto · En camino', 'Tu Kelto · Llegada por confirmar']);
  // The vehicle has yet to turn back, so it is beyond the passenger but still coming.
  const turning = { ...FIRST_CHOICES, unitId: 'b' };
  const metricsOf = (changes: Partial<RideRequest>) =>
    homeState(
      inputs([unit('b', 2100)], [arrival('b', null)], {
        choices: turning,
        ...withAnswers({ ride: { ...ride, ...changes } }),
      }),
    ).metrics?.description;
  expect(metricsOf({})).toBe('2,1 km antes del acceso, tiempo por confirmar');
  expect(metricsOf({ pickupPossiblyMissed: true })).toMatch(/2,1 km después del acceso/);
  // The passenger still has to walk to the meeting point, which the vehicle reaches before them.
  const { lat: pickupMeetingLat, lng: pickupMeetingLng } = unit('x', -1000);
  expect(metricsOf({ pickupMeetingLat, pickupMeetingLng })).toMatch(/^3,1 km antes del acceso/);
  for (const change of [{ status: 'PICKED_UP' }, { demo: true }] as const) {
    expect(metricsOf({ ...change, pickupMeetingLat, pickupMeetingLng })).toMatch(/^2,1 km/);
  }
  const left = during({ ridePhase: 'DRIVER_ARRIVED', pickupPossiblyMissed: true });
  expect(availabilityLine(left, idle)).toBe('¿Tu KELTO pasó de largo?');
  const aboard = during({ status: 'PICKED_UP' });
  expect(aboard).toMatchObject({ next: undefined, selectedUnit: { id: 'b' } });
  expect(availabilityLine(aboard, idle)).toBe('Ya estás en tu Kelto');
  expect(aboard.shown.isOutsideCorridor).toBe(false);
});

test('a passenger at their ride’s meeting point sees its pin, but no distance', () => {
  const { lat, lng } = unit('x', 0);
  const corridorAccess = { outsideCorridor: true, point: { lat, lng } } as never;
  const approach = { route: ROUTE, accessDirectionId: 'ida', units: [], corridorAccess };
  const ride = { status: 'MATCHED', pickupMode: 'WALK_TO_PICKUP' } as RideRequest;
  const walk = (metersNorth: number, answers: Partial<HomeAnswers>) => {
    const given = inputs([], [], { metersNorth, ...withAnswers({ approach, ...answers }) });
    const { access, accessPoint, isOutsideCorridor } = homeState(given).shown;
    return { hasDistance: access !== undefined, hasPin: isOutsideCorridor && accessPoint !== null };
  };
  expect(walk(36, { ride })).toEqual({ hasDistance: true, hasPin: true });
  expect(walk(34, { ride })).toEqual({ hasDistance: false, hasPin: true });
  // Without a ride, only the service knows how far the line is.
  expect(walk(34, {})).toEqual({ hasDistance: true, hasPin: true });
});

test('an answer about another direction isn’t used for the arrivals or the walk', () => {
  const corridorAccess = { outsideCorridor: true, walkingDistanceMeters: 200 } as never;
  const approach = { route: ROUTE, accessDirectionId: 'ida', corridorAccess };
  const units = [unit('a', -500)];
  const rows = [arrival('a', 2)];
  const direction = { routeId: ROUTE.id, targetZoneId: 'zona-centro' };
  const wayBack = { choices: { ...FIRST_CHOICES, direction } };

  const asked = homeState(
    inputs(units, [], withAnswers({ approach: { ...approach, units: rows } })),
  );
  expect(asked.shown).toMatchObject({ isOutsideCorridor: true, approachArrivals: rows });

  const changed = homeState(
    inputs(units, [], { ...wayBack, ...withAnswers({ approach: { ...approach, units: rows } }) }),
  );
  expect(changed.shown.direction?.id).toBe('vuelta');
  expect(changed.shown).toMatchObject({ isOutsideCorridor: false, approachArrivals: [] });
  expect(changed.next).toBeUndefined();
});

test('until the service has answered about a new place, no vehicle changes its direction', () => {
  const choices = { ...FIRST_CHOICES, unitId: 'a' };
  const reasons = (fields: Partial<TrackedUnit>) =>
    [undefined, { route: ROUTE, accessDirectionId: 'ida' }].map(
      (approach) =>
        homeState(inputs([unit('a', -800, fields)], [], { choices, ...withAnswers({ approach }) }))
          .unavailableReason,
    );
  expect(reasons({})).toEqual(['Calculando llegada', 'Recogida no disponible']);
  const back = { direction: 'VUELTA', targetZoneId: 'zona-centro' } as const;
  expect(reasons(back)).toEqual(['Circula en otro sentido', 'Circula en otro sentido']);
});

test('without a position, the home shows the vehicles, but no seat can be requested', () => {
  const lost = homeState(
    inputs([unit('a', -500)], [arrival('a', 2)], {
      location: { status: 'denied', label: 'Permiso de ubicación pendiente' },
    }),
  );
  expect(lost.visibleUnits).toHaveLength(1);
  expect(lost.shown.route?.id).toBe(ROUTE.id);
  expect(lost).toMatchObject({ canRequest: false, next: undefined });
});

test('each vehicle is shown once, and one without a position isn’t shown at all', () => {
  const nowhere = unit('c', 0, { lat: null as never });
  const rows = [unit('a', -900), unit('b', -500), nowhere, unit('a', -100)];
  const { visibleUnits, summary } = homeState(inputs(rows, []));
  expect(visibleUnits.map(({ id }) => id)).toEqual(['a', 'b']);
  expect(visibleUnits[0]).toBe(rows[3]);
  expect(summary).toBe('2 unidades · 6 puestos · en vivo');

  const inFlows = { flows: [{ id: 'f', route: ROUTE, units: [unit('d', 0)] }], units: [] };
  expect(homeState(inputs([], [], withAnswers({ flows: inFlows }))).units).toHaveLength(1);
});

test('a trial run only shows simulated vehicles, and a public one also counts the real ones', () => {
  const simulated = unit('demo-kelto-1', -600, { speed: 0 });
  const session = { runId: 'r', scope: 'INDIVIDUAL', route: ROUTE, fleet: [simulated] };
  const during = (changes: object) =>
    homeState(
      inputs(
        [unit('a', -500)],
        [arrival('a', 2)],
        withAnswers({ demo: { session: { ...session, ...changes } as unknown as DemoSession } }),
      ),
    );
  const own = during({});
  expect(own.units.map(({ id }) => id)).toEqual(['demo-kelto-1']);
  expect(own.units[0]).toMatchObject({ demoCanReceive: true, demoMinutes: null });
  expect(own.summary).toBe('1 unidad · 3 puestos · DEMO');
  expect(during({ scope: 'PUBLIC' }).summary).toBe('1 reales · 3 puestos reales · 1 DEMO');
});

test('the map draws the lines of the vehicles that it shows, each one once', () => {
  const waysWith = (scope: 'PUBLIC' | 'INDIVIDUAL', id: string) => {
    const route = { ...ROUTE, id, polyline: ROUTE.directions[0].polyline };
    const session = { runId: 'r', scope, route, fleet: [] } as unknown as DemoSession;
    const units = [unit('a', -500)];
    return homeState(inputs(units, [], withAnswers({ demo: { session } }))).lines.map(
      (line) => line.id,
    );
  };
  expect(waysWith('PUBLIC', 'otra')).toEqual(['juncal:ida', 'demo:ida']);
  expect(waysWith('PUBLIC', ROUTE.id)).toEqual(['juncal:ida']);
  expect(waysWith('INDIVIDUAL', ROUTE.id)).toEqual(['demo:ida']);
});

test('the availability text says what matters most', () => {
  const idle = { isAsking: false, hasFailed: false, isFiltered: false };
  const coming = homeState(inputs([unit('a', -500)], [arrival('a', 2)]));
  const empty = homeState(inputs([], []));
  expect(availabilityLine(coming, idle)).toBe('Próximo Kelto · 2 min · 3 puestos');
  expect(availabilityLine(coming, { ...idle, search: 'searching' })).toBe('Buscando tu KELTO…');
  const ended = { ...idle, searchMessage: 'La búsqueda terminó.', search: 'found' } as const;
  expect(availabilityLine(coming, ended)).toBe('La búsqueda terminó.');
  // An alert waits for a different vehicle than the next one. Once it has found one, the minutes
  // are shown again.
  const alert = { text: 'Buscando tu KELTO · sin reserva', isDone: false };
  expect(availabilityLine(coming, { ...idle, alert })).toBe(alert.text);
  expect(availabilityLine(coming, { ...idle, alert: { ...alert, isDone: true } })).toMatch(/2 min/);
  const watch = { code: 'K-01', minutes: null };
  expect(availabilityLine(coming, { ...idle, watch })).toMatch(/^Próximo Kelto · 2 min/);
  const silent = { ...idle, alert, hasFailed: true, isOutdated: true };
  expect(availabilityLine(coming, silent)).toBe('No se pudo actualizar');
  expect(availabilityLine(empty, idle)).toBe('Sin unidades disponibles');
  expect(availabilityLine(empty, { ...idle, hasFailed: true })).toBe('No se pudo actualizar');
});

test('a chosen vehicle that runs the other way changes the direction, but a simulated one never does', () => {
  const shownWith = (fields: Partial<TrackedUnit>, changes: Partial<HomeAnswers> = {}) => {
    const vehicle = unit('a', -500, fields);
    return directionToShow(homeState(inputs([vehicle], [], withAnswers(changes))), vehicle);
  };
  const back = { direction: 'VUELTA', targetZoneId: 'zona-centro' } as const;
  expect(shownWith(back)).toEqual({ routeId: ROUTE.id, targetZoneId: 'zona-centro' });
  expect(shownWith({})).toBeUndefined();
  expect(shownWith({ ...back, routeId: 'otra' })).toBeUndefined();
  expect(shownWith({ ...back, id: 'demo-kelto-3' })).toBeUndefined();
  const ride = { status: 'MATCHED' } as RideRequest;
  expect(shownWith(back, { ride })).toBeUndefined();
});
