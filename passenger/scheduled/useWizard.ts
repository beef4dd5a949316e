import { useLocalSearchParams, useNavigation, useRouter } from 'expo-router';
import { useEffect, useRef, useState } from 'react';

import { isRefusal } from '@/core/api/ambiguousFailure';
import type { ApiError } from '@/core/api/errors';
import { insist } from '@/core/api/insist';
import { read } from '@/core/api/read';
import { serviceNow } from '@/core/api/serviceTime';
import { tell } from '@/core/api/tell';
import type { SavedPlace } from '@/domain/passengers';
import type { PassengerReservation } from '@/domain/reservations';
import { isClosedSchedule } from '@/domain/schedule';
import { instantOf, venezuelaTime } from '@/domain/venezuelaTime';

import { type Draft, draftFor, draftToday, keepDraft, lastDraft } from './draft';
import { isBookingOpen, type Preview, reservationsIn } from './records';
import type { useDesk } from './useDesk';
import { useNamedEnd } from './useNamedEnd';
import {
  type Booking,
  bookingOf,
  countOf,
  datesOf,
  type End,
  hasTrip,
  isFromMap,
  isUsable,
  neededCents,
  NO_TRIP,
  opensWizard,
  owedCents,
  paramsOf,
  previewRequest,
  sameTrip,
  savedPoint,
  tripIn,
  tripKey,
  type TripParams,
  validPoint,
  type Wishes,
  wishesKey,
  withinRules,
} from './wishes';

export type Step = 1 | 2 | 3 | 4;

const BASE = '/client/scheduled-rides';

/** Only a clear refusal means that a booking doesn't exist. After a 401 or 429 it may exist. */
const isNo = (failure: unknown) =>
  isRefusal(failure) && ![401, 429].includes((failure as ApiError).status);

type Run = (action: () => Promise<unknown>) => Promise<boolean>;

interface Surroundings {
  desk: ReturnType<typeof useDesk>;
  city: string;
  now: number;
  busy: boolean;
  /** Runs one action at a time and shows its failure. `answer` then loads the current state. */
  run: Run;
  answer: Run;
  refresh: () => Promise<unknown>;
  say: (text: string) => void;
  onBooked: (scheduledAt: string) => void;
}

/** Reserves a ride in four steps. While `step` is null, the agenda is shown. The draft is kept. */
export function useWizard(surroundings: Surroundings) {
  const { desk, city, now, busy, run, answer, refresh, say, onBooked } = surroundings;
  const { lastRules: rules, favorites, balance, freeRides, readPurse } = desk;
  const router = useRouter();
  // Changes this screen's own address, even if another one is in front when an answer arrives.
  const { setParams } = useNavigation<{ setParams(params: object): void }>();
  const params = useLocalSearchParams() as TripParams;

  const [draft, setDraft] = useState(() => lastDraft(serviceNow()));
  const { wishes: entered, unsettled } = draft;
  const update = (edit: Partial<Draft>) => setDraft((last) => ({ ...last, ...edit }));
  useEffect(() => keepDraft(draft), [draft]);
  const [step, setStep] = useState<Step | null>(null);
  const [quoted, setQuoted] = useState<{ quote: Preview; key: string } | null>(null);
  const [checked, setChecked] = useState<{ preview: Preview; key: string } | null>(null);

  // The screen stays open under the tabs. It may be opened again with another trip, with a
  // reservation or with neither.
  const trip = tripIn(params);
  const opened = JSON.stringify([opensWizard(params), trip, params.reservation]);
  const [adopted, setAdopted] = useState('');
  if (adopted !== opened) {
    setAdopted(opened);
    setQuoted(null);
    setStep(opensWizard(params) ? 1 : null);
    if (opensWizard(params)) {
      setDraft(draftFor(trip, isFromMap(params), draft, serviceNow()));
      // An error about the previous trip doesn't apply to this one.
      say('');
    }
  } else if (step === null && draftToday(draft, now) !== draft) {
    setDraft(draftToday(draft, now));
    // Yesterday's message would look like an answer to today's reservation.
    say('');
  }

  useNamedEnd('origin', entered.origin, setDraft);
  useNamedEnd('destination', entered.destination, setDraft);

  const wishes = withinRules(entered, rules);
  const isOpen = isBookingOpen(desk.rules);
  const quote = quoted?.key === wishesKey(wishes, city, rules) ? quoted.quote : null;
  const owed = quote && owedCents(quote, countOf(wishes), freeRides);
  const hasEnough = owed !== null && balance !== null && balance >= owed;
  const wishKey = wishesKey(wishes, city, null);
  const latestKey = useRef(wishKey);
  latestKey.current = wishKey;
  /** Whether the booking without an answer is still what the passenger wants. */
  const isUnchanged = unsettled?.key === wishKey;

  function change(edit: Partial<Wishes>) {
    update({ wishes: { ...wishes, ...edit }, isBooked: false });
    setQuoted(null);
    say('');
  }
  function show(next: Step | null) {
    say('');
    setStep(next);
  }
  /** Removes the trip from the address, so that the same one can open the wizard again. */
  const forgetParams = () => setParams(NO_TRIP);

  const hasDriver = () => {
    const { preference, driverId } = wishes;
    if (preference === 'FAVORITES') return favorites.length > 0;
    return preference === 'ANY' || favorites.some(({ id }) => id === driverId);
  };

  /** This can be sent again, since the service books the same quote only once. */
  async function book(booking: Booking) {
    // Note it before the answer arrives, since the screen may be closed by then.
    update({ unsettled: { booking, key: wishKey } });
    try {
      await insist(BASE, booking);
    } catch (failure) {
      if (isNo(failure)) update({ unsettled: null });
      throw failure;
    }
    // On a slow connection, the passenger may have started another trip, which isn't booked.
    showBooked(booking, latestKey.current === wishKey);
  }

  /** `isEntered` is false if the passenger has changed the wishes since this booking was sent. */
  function showBooked({ scheduledAt }: Booking, isEntered: boolean) {
    // If the wizard was opened before midnight, the draft is still the previous day's. The agenda
    // would take this message for an old one and remove it.
    setDraft((last) => ({ ...draftToday(last, now), unsettled: null, isBooked: isEntered }));
    setQuoted(null);
    setStep(null);
    forgetParams();
    onBooked(scheduledAt);
    say(
      isEntered
        ? 'Reserva solicitada. Consulta su estado en tu agenda.'
        : `Tu reserva anterior, para el ${venezuelaTime(scheduledAt)}, sí se hizo. Si ya no la quieres, cancélala antes de pedir otra.`,
    );
  }

  /**
   * Checks for a booking whose answer was lost, and shows it if there is one, since another one now
   * could be one too many.
   */
  async function showsEarlier(): Promise<boolean> {
    if (!unsettled) return false;
    const { booking } = unsettled;
    const booked = reservationsIn(await read<unknown>(BASE));
    // Ignore reservations that were cancelled or are over: the passenger wants new ones.
    if (!booked.some((ride) => ride.quoteId === booking.quoteId && !isClosedSchedule(ride))) {
      update({ unsettled: null });
      return false;
    }
    showBooked(booking, isUnchanged);
    return true;
  }

  async function calculate() {
    if (await showsEarlier()) {
      void refresh();
      return;
    }
    setQuoted(null);
    // A passenger who asks for a price wants to book, perhaps the same trip as the day before.
    update({ isBooked: false });
    if (!hasDriver()) throw new Error('Selecciona un conductor disponible en tus favoritos.');
    const [first = ''] = datesOf(wishes, rules, serviceNow());
    const request = previewRequest(wishes, city, first);
    const preview = await tell<Preview | null>(`${BASE}/preview`, request);
    setChecked(preview && { preview, key: tripKey(wishes, city) });
    if (!isUsable(preview)) {
      throw new Error(preview?.message || 'No hay una cotización válida para este recorrido');
    }
    setQuoted({ quote: preview, key: wishesKey(wishes, city, rules) });
    setStep(4);
    await readPurse().catch(() => undefined);
  }

  async function confirm() {
    if (unsettled && isUnchanged) return book(unsettled.booking);
    if (!quote?.quoteId) return undefined;
    const expiresAt = quote.quote?.expiresAt;
    if (expiresAt && !(instantOf(expiresAt) > serviceNow())) {
      setQuoted(null);
      throw new Error('La cotización venció. Calcula de nuevo.');
    }
    if (!hasDriver()) throw new Error('Revisa el conductor elegido.');
    const [first = ''] = datesOf(wishes, rules, serviceNow());
    const purse = await readPurse();
    const owedNow = owedCents(quote, countOf(wishes), purse.freeRides);
    if (purse.balance < owedNow) {
      throw new Error('Saldo KELTO insuficiente. Recarga antes de reservar.');
    }
    if (owedNow > (owed ?? 0)) {
      throw new Error('Tu viaje gratis ya se usó. Revisa el total y confirma nuevamente.');
    }
    return book(bookingOf(wishes, quote.quoteId, first));
  }

  function advance() {
    if (step === 1) return show(2);
    if (step === 3) return void run(calculate);
    if (step === 4) return void answer(confirm);
    try {
      datesOf(wishes, rules, serviceNow());
      return show(3);
    } catch (failure) {
      return say((failure as Error).message);
    }
  }

  return {
    step,
    wishes,
    rules,
    favorites,
    balance,
    freeRides,
    busy,
    now,
    isOpen,
    areRulesRead: desk.rules !== null,
    isFirst: desk.isFirst,
    hasTrip: hasTrip(wishes),
    /** What the service has found for this trip, even if there was no price. */
    preview: checked?.key === tripKey(wishes, city) ? checked.preview : null,
    quote,
    /** In whole cents, for all rides of the booking. */
    total: quote && neededCents(quote, countOf(wishes)),
    /** The part of `total` that the balance has to cover. */
    owed,
    hasEnough,
    canAdvance:
      step === 4 ? isUnchanged || (isOpen && hasEnough) : isOpen && (step !== 1 || hasTrip(wishes)),

    change,
    advance,
    goTo: show,
    start: () => {
      setQuoted(null);
      show(1);
    },
    /** Goes back one step, or from the first one to the agenda. */
    back: () => {
      if (busy) return;
      if (step !== null && step > 1) return show((step - 1) as Step);
      setQuoted(null);
      forgetParams();
      show(null);
    },
    reuse: (ride: PassengerReservation) => {
      change(sameTrip(ride, rules));
      setStep(1);
    },
    choosePlace: (place: SavedPlace, end: End) => {
      const point = savedPoint(place);
      if (!point) return;
      change({ [end]: point });
      setStep(1);
      // Keep the address up to date. Otherwise, opening the screen with the original trip again
      // would change nothing.
      if (opensWizard(params)) setParams(paramsOf({ ...wishes, [end]: point }));
    },
    pickPoint: (end: End) => {
      const other = wishes[end === 'origin' ? 'destination' : 'origin'];
      const { lat, lng } = wishes[end];
      setQuoted(null);
      // The picker returns both places. Only one that differs from these has been changed.
      setParams(paramsOf(wishes));
      router.push({
        pathname: '/passenger/(tabs)/place-picker',
        params: {
          returnTo: 'scheduled',
          mode: end,
          ...(validPoint(lat, lng) && { lat, lng }),
          otherLat: other.lat,
          otherLng: other.lng,
          otherLabel: other.label,
        },
      });
    },
    calculate: () => void run(calculate),
    checkBalance: () => void run(readPurse),
  };
}
export type Wizard = ReturnType<typeof useWizard>;
