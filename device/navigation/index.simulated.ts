import { createElement, Fragment, useEffect } from 'react';

import { createListeners } from '@/device/listeners';
import { hasScreen } from '@/device/page';
import { controls, onReset } from '@/device/simulated/phone';
import { receiver } from '@/device/simulated/receiver';
import { distanceMeters, nearestOnLine, type Point } from '@/domain/geometry';

import { straightWay, townWay, type Way } from './simulatedWays';
import type { Navigation, NavigationController, NavigationListener } from './types';

const OFF_ROUTE_METERS = 50;
const ARRIVED_METERS = 25;

const initial = () => ({
  calls: [] as string[],
  missing: [] as string[],
  failing: [] as string[],
  findWay: hasScreen ? townWay : straightWay,
  acceptsTerms: true,
  beginsWith: 'ok',
  listener: null as NavigationListener | null,
  destination: null as Point | null,
  way: null as Way | null,
  isGuiding: false,
  leave: null as (() => void) | null,
});
let phone = initial();
const replaced = createListeners<void>();
onReset(() => {
  phone.leave?.();
  phone = { ...initial(), listener: phone.listener };
});

const here = (): Point => {
  const { latitude, longitude } = receiver.read();
  return { lat: latitude, lng: longitude };
};

async function plan(): Promise<boolean> {
  const { destination } = phone;
  if (!destination) return false;
  const way = await phone.findWay(here(), destination);
  if (phone.destination !== destination) return false;
  phone.way = way;
  phone.listener?.onRouteChanged();
  return way !== null;
}

async function drive(): Promise<void> {
  const { latitude, longitude, heading, speed, accuracy, timestamp } = receiver.read();
  const place = { lat: latitude, lng: longitude };
  phone.listener?.onPosition({
    latitude,
    longitude,
    heading: heading ?? undefined,
    speed: speed ?? undefined,
    accuracy: accuracy ?? undefined,
    timeMs: timestamp,
  });
  const { isGuiding, destination, way } = phone;
  if (!isGuiding || !destination || !way) return;
  const { offMeters, alongMeters } = nearestOnLine(way.line, place);
  if (offMeters > OFF_ROUTE_METERS) {
    await plan();
    return;
  }
  const next = way.steps.find((step) => step.untilMeters > alongMeters + 1);
  if (next) {
    phone.listener?.onTurnByTurn([
      {
        currentStep: { instruction: next.instruction },
        distanceToCurrentStepMeters: next.untilMeters - alongMeters,
      },
    ]);
  }
  if (distanceMeters(place, destination) <= ARRIVED_METERS) {
    phone.destination = null;
    phone.listener?.onArrival(destination);
  }
}

function newController(): NavigationController {
  const call =
    <Result>(name: string, result: () => Result) =>
    async () => {
      phone.calls.push(name);
      if (phone.failing.includes(name)) throw new Error(`${name} failed`);
      return result();
    };
  const controller: NavigationController = {
    stopGuidance: call('stopGuidance', () => {
      phone.isGuiding = false;
    }),
    clearDestinations: call('clearDestinations', () => {
      phone.destination = null;
      phone.way = null;
    }),
    setBackgroundLocationUpdatesEnabled(enabled) {
      return call(`setBackgroundLocationUpdatesEnabled ${enabled}`, () => undefined)();
    },
    stopUpdatingLocation: call('stopUpdatingLocation', () => {
      phone.leave?.();
      phone.leave = null;
    }),
    listen(listener) {
      phone.listener = listener;
      return () => {
        if (phone.listener === listener) phone.listener = null;
      };
    },
    areTermsAccepted: async () => false,
    showTerms: call('showTerms', () => phone.acceptsTerms),
    begin: call('begin', () => {
      if (phone.beginsWith === 'ok') phone.listener?.onReady();
      return phone.beginsWith;
    }),
    startUpdatingLocation: call('startUpdatingLocation', () => {
      phone.leave ??= receiver.follow(drive);
      void drive();
    }),
    async setDestination({ position }) {
      await call('setDestination', () => undefined)();
      phone.destination = position;
      return (await plan()) ? 'OK' : 'NO_ROUTE_FOUND';
    },
    startGuidance: call('startGuidance', () => {
      phone.isGuiding = true;
      void drive();
    }),
    routes: async () => (phone.way ? [phone.way.line] : []),
  };
  for (const name of phone.missing) Reflect.deleteProperty(controller, name);
  return controller;
}

export const navigation: Navigation = {
  Provider({ onController, children }) {
    useEffect(() => {
      const tell = () => onController(newController());
      tell();
      const leave = replaced.subscribe(tell);
      return () => {
        leave();
        onController(null);
      };
    }, [onController]);
    return createElement(Fragment, null, children);
  },
};

export const navigationControls = controls('navigation', {
  /** What the app asked of the SDK, oldest first. */
  calls: () => [...phone.calls],
  /** A new controller takes the place of the last one; parts of it may be missing or fail. */
  replaceController(parts: { missing?: string[]; failing?: string[] } = {}) {
    phone.missing = parts.missing ?? [];
    phone.failing = parts.failing ?? [];
    replaced.emit();
  },
  answerTerms(isAccepted: boolean) {
    phone.acceptsTerms = isAccepted;
  },
  /** How the next session begins: "ok", or why it doesn't. */
  beginWith(status: string) {
    phone.beginsWith = status;
  },
  /** Sets the lines that the navigator will find. Null means that it finds none. */
  findLines(find: (from: Point, to: Point) => Point[] | null) {
    phone.findWay = async (from, to) => {
      const line = find(from, to);
      return line && { line, steps: [] };
    };
  },
  /** Makes the navigator plan another route by itself. */
  reroute: plan,
  /** Makes the navigator report that it has arrived. */
  arrive: (waypoint: Point) => phone.listener?.onArrival(waypoint),
  instruct: (instruction: string, meters: number) =>
    phone.listener?.onTurnByTurn([
      { currentStep: { instruction }, distanceToCurrentStepMeters: meters },
    ]),
});
