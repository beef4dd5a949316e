import { createStore } from 'zustand/vanilla';

import { tourKey } from '@/core/storage/keys';
import { storage } from '@/core/storage/secureItems';

import { completeOnboarding } from '../onboardingFlag';
import { highlightRect, isNearlySame, type Rect } from './geometry';
import { TOUR_STEPS, type TourTab, type TourTarget } from './steps';

/** What the tour needs from a view: its position in the window. */
export interface Measurable {
  measureInWindow(answer: (x: number, y: number, width: number, height: number) => void): void;
}

export interface TourState {
  /** Index of the shown step; null while the tour is closed. */
  step: number | null;
  rect: Rect | null;
}

interface Place {
  path: string;
  tab: TourTab | null;
  userId: string;
}

const START_DELAY_MS = 500;
// Measure again after the animation of a newly opened tab.
const LOOK_AGAIN_MS = [240, 650];

/**
 * The guided tour through the tabs. Storage, measurements and timers answer late. So each request
 * notes a counter (`start` or `measurement`), and its answer is ignored if that has changed since.
 */
export function createTour(openTab: (tab: TourTab) => void) {
  const store = createStore<TourState>(() => ({ step: null, rect: null }));
  const attempted = new Set<string>();
  const targets = new Map<TourTarget, Measurable>();
  let place: Place = { path: '', tab: null, userId: '' };
  let host: Measurable | null = null;
  let pendingKey: string | null = null;
  let start = 0;
  let measurement = 0;
  let startTimer: ReturnType<typeof setTimeout> | undefined;
  let lookAgain: ReturnType<typeof setTimeout>[] = [];
  let frame: number | undefined;

  const shown = () => store.getState().step;

  function set(patch: Partial<TourState>) {
    const state = store.getState();
    const next = { ...state, ...patch };
    if (next.step !== state.step || next.rect !== state.rect) store.setState(next);
  }

  function callOffStart() {
    start += 1;
    clearTimeout(startTimer);
    pendingKey = null;
  }

  function refresh() {
    if (frame !== undefined) cancelAnimationFrame(frame);
    frame = requestAnimationFrame(measureTarget);
  }

  function measureTarget() {
    frame = undefined;
    measurement += 1;
    const ticket = measurement;
    const step = TOUR_STEPS[shown() ?? -1];
    const target = step && targets.get(step.key);
    if (!step || step.tab !== place.tab || !target || !host) {
      set({ rect: null });
      return;
    }
    host.measureInWindow((...hostArea) => {
      target.measureInWindow((...targetArea) => {
        if (ticket !== measurement) return;
        const rect = highlightRect(toRect(hostArea), toRect(targetArea), step.key);
        if (!isNearlySame(rect, store.getState().rect)) set({ rect });
      });
    });
  }

  /** After a change of step or path: clear the highlight and measure the new target. */
  function measureAgain() {
    measurement += 1;
    lookAgain.forEach(clearTimeout);
    lookAgain = [];
    set({ rect: null });
    if (shown() === null) return;
    refresh();
    lookAgain = LOOK_AGAIN_MS.map((ms) => setTimeout(refresh, ms));
  }

  function goToStep(index: number) {
    const step = TOUR_STEPS[index];
    if (!step) return;
    set({ step: index });
    measureAgain();
    if (step.tab !== place.tab) openTab(step.tab);
  }

  async function beginOnce(userId: string) {
    const id = userId.trim();
    if (!id || id !== place.userId || place.tab !== 'index' || shown() !== null) return;
    const key = tourKey(id);
    if (attempted.has(key)) return;
    callOffStart();
    attempted.add(key);
    pendingKey = key;
    const own = start;
    try {
      const done = await storage.getItemAsync(key);
      if (own !== start) return;
      if (done === '1') {
        pendingKey = null;
        return;
      }
      startTimer = setTimeout(() => {
        pendingKey = null;
        goToStep(0);
      }, START_DELAY_MS);
    } catch {
      if (own !== start) return;
      pendingKey = null;
      attempted.delete(key);
    }
  }

  function finish() {
    if (shown() === null) {
      // Not started yet, so it doesn't count as seen.
      if (pendingKey) attempted.delete(pendingKey);
      callOffStart();
      return;
    }
    set({ step: null });
    measureAgain();
    if (!place.userId) return;
    const key = tourKey(place.userId);
    attempted.add(key);
    storage.setItemAsync(key, '1').catch(() => undefined);
    // A passenger who has seen the tour doesn't need the introduction for newcomers either.
    completeOnboarding().catch(() => undefined);
  }

  const register = (key: TourTarget) => (view: Measurable | null) => {
    if (view) targets.set(key, view);
    else targets.delete(key);
    refresh();
  };

  return {
    store,

    /** Tells the tour where the user is, and who they are. */
    moveTo(next: Place) {
      const hasMoved = next.path !== place.path;
      const isOther = next.userId !== place.userId;
      place = next;
      if (isOther || (next.tab !== 'index' && shown() === null)) {
        // The tour hasn't started yet, so it may start on the next visit to the home.
        if (pendingKey) attempted.delete(pendingKey);
        callOffStart();
      }
      if (hasMoved) measureAgain();
    },

    close() {
      callOffStart();
      measurement += 1;
      lookAgain.forEach(clearTimeout);
      if (frame !== undefined) cancelAnimationFrame(frame);
    },

    actions: {
      hostRef(view: Measurable | null) {
        host = view;
        refresh();
      },
      destinationRef: register('destination'),
      mapRef: register('map'),
      travelRef: register('travel'),
      walletRef: register('wallet'),
      activityRef: register('activity'),
      profileRef: register('profile'),
      refresh,
      beginOnce,
      /** Shows the tour from its first step, whether it was seen or not. */
      replay() {
        callOffStart();
        goToStep(0);
      },
      next() {
        const step = shown();
        if (step === null) return;
        if (step === TOUR_STEPS.length - 1) finish();
        else goToStep(step + 1);
      },
      previous() {
        const step = shown();
        if (step) goToStep(step - 1);
      },
      finish,
    },
  };
}

const toRect = ([x, y, width, height]: [number, number, number, number]): Rect => ({
  x,
  y,
  width,
  height,
});
