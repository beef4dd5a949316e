/*
 * Holds the slides of the benefits carousel and the arithmetic for its layout, poses and swipes.
 * The functions are pure: sizes follow from the window and the measured width, and slide indexes
 * pass through one clamp, so they stay between 0 and the last slide. The step from carouselSizes
 * is the distance that corresponds to one index.
 */
import {
  KELTO_BENEFIT_PICKUP,
  KELTO_BENEFIT_PRICE,
  KELTO_BENEFIT_SHARED,
} from '@/core/ui/benefitPictures';
import type { IconName } from '@/core/ui/Icon';

export interface BenefitSlide {
  key: 'shared' | 'pickup' | 'price';
  accent: string;
  title: string;
  text: string;
  /** The picture's address. */
  picture: string;
  /** Shown instead of a picture that can't be loaded. */
  icon: IconName;
}

export const BENEFITS: readonly BenefitSlide[] = [
  {
    key: 'shared',
    accent: 'AHORRO COMPARTIDO',
    title: 'Comparte y ahorra',
    text: 'Comparte el trayecto con otros pasajeros y aprovecha mejor cada viaje.',
    picture: KELTO_BENEFIT_SHARED,
    icon: 'people',
  },
  {
    key: 'pickup',
    accent: 'EN TU RUTA',
    title: 'Recogida flexible',
    text: 'Solicita tu recogida sobre el trayecto y conecta con tu Kelto de forma simple.',
    picture: KELTO_BENEFIT_PICKUP,
    icon: 'location',
  },
  {
    key: 'price',
    accent: 'ANTES DE SOLICITAR',
    title: 'Precio claro',
    text: 'Kelto te muestra el monto estimado antes de confirmar tu solicitud.',
    picture: KELTO_BENEFIT_PRICE,
    icon: 'cash',
  },
];

const clamp = (value: number, least: number, most: number) =>
  Math.min(most, Math.max(least, value));

export const LAST_SLIDE = BENEFITS.length - 1;
export const heldSlide = (index: number) => clamp(index, 0, LAST_SLIDE);

/** `measured` is the carousel's width, or 0 before it has been laid out. */
export function carouselSizes(window: { width: number; height: number }, measured: number) {
  // A window of 390 by 844 that isn't measured yet gives a stage of 358, a card about 294 wide and
  // a step of about 306.
  const stage = measured || Math.max(240, window.width - 32);
  const card = clamp(stage * 0.82, 220, 330);
  // On low windows the second term wins: at a height of 700, 310 is less than 336. The card never
  // gets lower than 276.
  const least = clamp(Math.round(Math.min(window.height * 0.48, window.height - 390)), 276, 620);
  return {
    card,
    left: Math.max(0, (stage - card) / 2),
    step: card + 12,
    cardHeight: least,
    pictureHeight: clamp(Math.round(least * 0.55), 132, 340),
    stageHeight: least + 54,
  };
}

/** How each slide looks while slide 0, 1 or 2 is in front. */
const POSES = [
  { scale: [1, 0.9, 0.82], opacity: [1, 0.34, 0], turn: ['0deg', '12deg', '20deg'] },
  { scale: [0.9, 1, 0.9], opacity: [0.34, 1, 0.34], turn: ['-12deg', '0deg', '12deg'] },
  { scale: [0.82, 0.9, 1], opacity: [0, 0.34, 1], turn: ['-20deg', '-12deg', '0deg'] },
];
/**
 * The outer index is the slide, the inner one the slide in front. Another benefit needs another
 * row, and another value in each list.
 */
export const poseOf = (index: number) => POSES[heldSlide(index)]!;

const TURN_PAGE = 48;

/** The slide at which the carousel stops when the passenger lets go. */
export function restingSlide(from: number, movedBy: number): number {
  // Counts from where the swipe began, so a long swipe still moves one slide: from 1, a move of
  // -200 leads to 2.
  const nearest = Math.round(from);
  if (movedBy <= -TURN_PAGE) return heldSlide(nearest + 1);
  return movedBy >= TURN_PAGE ? heldSlide(nearest - 1) : heldSlide(nearest);
}
