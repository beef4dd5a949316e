import { read } from '@/core/api/read';
import { createNewest } from '@/core/tools/newest';
import { displayedNumber } from '@/core/tools/rows';
import { messageOf } from '@/core/tools/useAction';
import type { Coordinates } from '@/domain/coordinates';
import { needsPlaceResolution } from '@/domain/placeLabels';
import { resolvePlaceLabel } from '@/passenger/maps/resolvePlaceLabel';

import { finiteLatLng, shortAddress } from '../places';
import { isLiveRideRequest } from '../stage';
import type { HandedPlace } from './params';
import type { PlanTools } from './planTools';
import type { Quotes } from './quotes';
import { NO_DESTINATION, type PlaceSuggestion, type PlannerPlace, type PlanState } from './state';
import type { PlaceChip } from './suggestions';
import type { Terms } from './terms';
import { createWay, NO_ROUTE } from './way';

const CHOSEN = 'Destino seleccionado';
const UNNAMED =
  /^(destino elegido en el mapa|destino seleccionado|punto de bajada en el trayecto)$/i;

interface FoundPlace {
  lat?: unknown;
  lng?: unknown;
  formattedAddress?: string;
  placeId?: string;
}

export type Destinations = ReturnType<typeof createDestinations>;

/** Where the passenger wants to go. Only the last choice counts. */
export function createDestinations(tools: PlanTools, quotes: Quotes, terms: Terms) {
  const { live, get, set, say } = tools;
  const choices = createNewest();
  const way = createWay(tools, quotes, terms, choices);
  const { routeThenQuote } = way;
  const hasLiveRide = () => isLiveRideRequest(live.store.getState().ride);

  /**
   * Shows a spinner while it finds a place, its route and its price. `onFailure` isn't called if
   * the passenger has chosen something else meanwhile.
   */
  async function choose(
    find: (isNewest: () => boolean) => Promise<PlannerPlace | null>,
    onFailure: (failure: unknown) => void,
  ) {
    const isNewest = choices.start();
    set({ isRouting: true });
    try {
      const destination = await find(isNewest);
      if (!destination || !isNewest()) return;
      set({
        destination,
        query: destination.label,
        quote: null,
        quotedKey: '',
        pickupChoice: null,
      });
      await routeThenQuote(destination);
    } catch (failure) {
      if (isNewest()) onFailure(failure);
    } finally {
      if (isNewest()) set({ isRouting: false });
    }
  }

  function beginChoice(query: string, arrivalMode: PlanState['arrivalMode']) {
    quotes.drop();
    say('');
    set({
      ...NO_DESTINATION,
      query,
      arrivalMode,
      suggestions: [],
      isSuggesting: false,
      paymentMethod: null,
    });
  }

  async function locate({ placeId, description }: PlaceSuggestion): Promise<FoundPlace | null> {
    const id = placeId.trim();
    const isKnown = id && id !== 'recent' && !id.startsWith('local-');
    const path = `/maps/place-details?placeId=${encodeURIComponent(id)}`;
    const details = isKnown
      ? await read<FoundPlace | null>(path, { retry: false }).catch(() => null)
      : null;
    if (details && finiteLatLng(details.lat, details.lng)) return details;
    const address = `/maps/geocode?address=${encodeURIComponent(description)}`;
    const found = (await read<FoundPlace[] | null>(address, { retry: false })) ?? [];
    // Several places may have the same address.
    return found.find((place) => place.placeId === id) ?? found[0] ?? null;
  }

  const named = (point: Coordinates, text: string, fallback: string) =>
    needsPlaceResolution(text)
      ? resolvePlaceLabel(point, shortAddress(text, fallback))
      : Promise.resolve(shortAddress(text, CHOSEN));

  async function chooseSuggestion(suggestion: PlaceSuggestion): Promise<void> {
    const { description, mainText } = suggestion;
    const isAimed = get().params.quickUnitId !== '';
    beginChoice(
      shortAddress(description, shortAddress(mainText, 'Destino')),
      isAimed ? 'DIRECT' : 'CORRIDOR',
    );
    await choose(
      async () => {
        const place = await locate(suggestion);
        const point = finiteLatLng(displayedNumber(place?.lat), displayedNumber(place?.lng));
        if (!place || !point) throw new Error('No pudimos ubicar ese destino.');
        const text = place.formattedAddress || description;
        const address = await named(point, text, shortAddress(description, CHOSEN));
        const label = needsPlaceResolution(mainText) ? address : shortAddress(mainText, address);
        return { ...point, label, address, placeId: place.placeId || suggestion.placeId };
      },
      (failure) => {
        set({ destination: null, route: null });
        say(messageOf(failure, NO_ROUTE));
      },
    );
  }

  async function chooseSavedPlace(place: PlaceChip): Promise<void> {
    const point = finiteLatLng(place.lat, place.lng);
    // "Reciente" is the name of the shortcut, not of the place.
    const name = place.kind === 'RECENT' ? place.address : place.label;
    if (!point) {
      const { placeId, address: description } = place;
      await chooseSuggestion({ placeId: placeId || 'recent', description, mainText: name });
      return;
    }
    beginChoice(shortAddress(name, place.address), 'CORRIDOR');
    await choose(
      async () => {
        const address = await named(point, place.address, shortAddress(name, CHOSEN));
        const label = shortAddress(name, address);
        return { ...point, label, address, ...(place.placeId && { placeId: place.placeId }) };
      },
      (failure) => {
        set({ route: null });
        say(messageOf(failure, NO_ROUTE));
      },
    );
  }

  /** Takes a place that was chosen on the map. Its name may still have to be looked up. */
  async function takeMapPlace({ point, label: text }: HandedPlace) {
    const label = shortAddress(text, CHOSEN);
    const isNewest = choices.start();
    const { quickFlexible } = get().params;
    const isUnnamed = needsPlaceResolution(text) || UNNAMED.test(text.trim());
    const rename = async (shown: PlannerPlace) => {
      const address = await resolvePlaceLabel(point, label);
      const { destination, query } = get();
      if (!isNewest() || destination !== shown) return;
      const renamed = { ...shown, label: address, address };
      set({ destination: renamed, ...(query === label && { query: address }) });
    };

    quotes.drop();
    say('');
    const destination: PlannerPlace = { ...point, label, address: label };
    set({
      ...NO_DESTINATION,
      destination,
      query: label,
      suggestions: [],
      isRouting: true,
    });
    try {
      await routeThenQuote(destination);
    } catch (failure) {
      if (!isNewest()) return;
      set({ route: null, stage: 'PLANNING' });
      say(messageOf(failure, 'Punto guardado. No pudimos calcular la ruta todavía.'));
    } finally {
      if (isNewest()) set({ isRouting: false });
    }
    if (isUnnamed && !quickFlexible && isNewest()) await rename(destination);
  }

  function clearDestination() {
    if (hasLiveRide()) return;
    choices.drop();
    quotes.drop();
    say('');
    set({
      ...NO_DESTINATION,
      query: '',
      suggestions: [],
      isRouting: false,
      arrivalMode: 'CORRIDOR',
    });
  }

  /**
   * Typing discards the previous choice, even if its place is still being looked up, and the message
   * about it. One about the last ride stays.
   */
  function typeDestination(query: string) {
    choices.drop();
    quotes.drop();
    const former = get().destination && NO_DESTINATION;
    set({ ...former, isRouting: false, query, step: 1, message: '' });
  }

  async function saveSelectedPlace(): Promise<void> {
    const { destination, isSaving, saveName } = get();
    if (!destination || isSaving) return;
    const label = saveName.trim();
    if (!label) {
      say('Escribe un nombre para guardar este lugar.');
      return;
    }
    set({ isSaving: true });
    say('');
    try {
      const { address, placeId, latitude: lat, longitude: lng } = destination;
      await tools.doors().saveCustomPlace({ label, address, placeId, lat, lng });
      // By now, the form may be open for another place.
      if (get().saveName === saveName) set({ saveFormIsOpen: false, saveName: '' });
    } catch (failure) {
      say(messageOf(failure, 'No pudimos guardar el lugar.'));
    } finally {
      set({ isSaving: false });
    }
  }

  return {
    ...way,
    chooseSuggestion,
    chooseSavedPlace,
    takeMapPlace,
    clearDestination,
    typeDestination,
    saveSelectedPlace,
    toggleSaveForm: () => {
      const { saveFormIsOpen, destination } = get();
      set({ saveFormIsOpen: !saveFormIsOpen, saveName: destination?.label ?? '' });
    },
    nameSavedPlace: (saveName: string) => set({ saveName }),
  };
}
