import { Redirect, useFocusEffect, useLocalSearchParams, useRouter } from 'expo-router';
import { useEffect, useRef, useState } from 'react';
import { type LayoutChangeEvent, ScrollView, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';
import { useStore } from 'zustand';

import { read } from '@/core/api/read';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { isPassengerCapable } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { displayedNumber, objectRows } from '@/core/tools/rows';
import { useWayBack } from '@/core/tools/useWayBack';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { FirstMoment } from '@/core/ui/FirstMoment';
import type { IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import type { PublishedRoute } from '@/domain/corridors';
import type { QuoteOption } from '@/domain/rides';
import {
  isInBolivars,
  OFFERED_PAYMENT_METHODS,
  type OfferedPaymentMethod,
  type PaymentMethod,
} from '@/domain/tripPayment';
import { KeltoBackground } from '@/passenger/kit/KeltoBackground';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import type { RouteParam } from '@/passenger/kit/routeParams';
import { SessionLoadingScreen } from '@/passenger/kit/SessionLoadingScreen';

import { RideFooter } from '../kit/RideFooter';
import { RideHeader } from '../kit/RideHeader';
import { RidePaymentOption } from '../kit/RidePaymentOption';
import { RideRoute } from '../kit/RideRoute';
import { RideSection } from '../kit/RideSection';
import { RideTotal } from '../kit/RideTotal';
import { moneyUsd } from '../money';
import type { Quote } from '../plan/quote';
import { FREE, isKeltosTreat } from '../plan/quoteFigures';
import { Note } from '../plan/wizard/Note';
import { isLiveRideRequest } from '../stage';
import { useActiveRide } from '../useActiveRide';
import {
  createAutomaticSearch,
  hasExpired,
  liveQuote,
  searchPaymentIssue,
  type SearchState,
} from './automaticSearch';
import {
  amountText,
  type AutomaticParams,
  estimatesUsd,
  lacksPayment,
  namedBy,
  needsPlanner,
  readAutomaticParams,
} from './rules';
import { type PartProps, Wishes } from './Wishes';

/**
 * Requests the next suitable vehicle: the passenger says how they want to travel, and the service
 * chooses the vehicle.
 */
export function AutomaticRequest() {
  const { user, loading } = useAuth();
  const raw = useLocalSearchParams<Record<string, RouteParam & string>>();
  const params = readAutomaticParams(raw);
  if (loading) return <SessionLoadingScreen label="Restaurando tu sesión…" />;
  if (!user) return <Redirect href="/" />;
  if (!isPassengerCapable(user)) return <Redirect href="/mode" />;
  if (params.routeId && !params.isNamed) return <Linked userId={String(user.id)} params={params} />;
  if (!params.routeId || params.directions.length === 0) {
    return <Redirect href="/passenger/(tabs)" />;
  }
  return <Search key={user.id} userId={String(user.id)} params={params} />;
}

/**
 * A link from outside only contains ids, so this loads the trayecto's name and prices from the
 * service.
 */
function Linked({ userId, params }: { userId: string; params: AutomaticParams }) {
  const { data: route, isPending } = useScreenQuery({
    queryKey: ['route', params.routeId],
    queryFn: () =>
      read<PublishedRoute>(`/client/routes/${encodeURIComponent(params.routeId)}`, {
        retry: false,
      }),
    retry: false,
  });
  if (isPending) return <SessionLoadingScreen label="Cargando el trayecto…" />;
  if (!route) return <Redirect href="/passenger/(tabs)" />;
  return <Search key={userId} userId={userId} params={namedBy(route, params)} />;
}

function Search({ userId, params: given }: { userId: string; params: AutomaticParams }) {
  const { styles } = useThemed(sheet);
  const router = useRouter();
  const [params] = useState(given);
  const [search] = useState(() =>
    createAutomaticSearch(params, userId, {
      // Go back to the tabs that are already open. Otherwise, each ride would leave another set of
      // tabs behind.
      toRide: () => router.dismissTo('/passenger/(tabs)/routes'),
      toHome: () => router.dismissTo('/passenger/(tabs)'),
      toDemoUnit: (unit) => router.replace({ pathname: '/passenger/quick-request', params: unit }),
      toPlanner: (wishes) =>
        router.dismissTo({ pathname: '/passenger/(tabs)/routes', params: wishes }),
    }),
  );
  useEffect(() => search.start(), [search]);
  useFocusEffect(search.focus);
  const state = useStore(search.store);
  const { data: active } = useActiveRide();
  // If the answer to a request was lost, its ride may appear here. The passenger then needn't press
  // anything.
  const found = state.isUncertain && isLiveRideRequest(active) ? active : null;
  useEffect(() => {
    if (found) search.resume(found);
  }, [search, found]);
  const page = useRef<ScrollView>(null);
  /**
   * Scrolls to the result of a search. It appears at the end of the page, where the passenger
   * wouldn't see it.
   */
  const showEnd = ({ nativeEvent }: LayoutChangeEvent) => {
    if (nativeEvent.layout.height > 0) page.current?.scrollToEnd();
  };
  const paymentTop = useRef(0);
  /** Does what the main button says or, without a payment method, scrolls to the choice of one. */
  function next() {
    if (lacksPayment(params, state.wishes)) page.current?.scrollTo({ y: paymentTop.current });
    return search.next();
  }
  return (
    <SafeAreaView style={styles.page}>
      <KeltoBackground />
      <View style={styles.column}>
        <OfflineBar />
        <RideHeader
          eyebrow="CONFIGURA"
          title="Arma tu viaje"
          subtitle="Elige cómo quieres viajar."
        />
        <ScrollView
          ref={page}
          showsVerticalScrollIndicator={false}
          style={styles.scroll}
          contentContainerStyle={styles.body}
        >
          <RideRoute label="TU TRAYECTO" text={params.routeName} />
          {params.isRefunded && (
            <Note icon="shield-checkmark-outline">
              El importe anterior fue devuelto a tu Saldo KELTO. Revisa la nueva tarifa antes de
              confirmar.
            </Note>
          )}
          <Wishes search={search} params={params} state={state} />
          <View
            onLayout={({ nativeEvent }) => {
              paymentTop.current = nativeEvent.layout.y;
            }}
          >
            <Payment search={search} params={params} state={state} />
          </View>
          <View {...ANNOUNCED_NEWS} onLayout={showEnd} style={styles.found}>
            {state.offer && (
              <Reference
                quote={state.offer.quote}
                canConfirm={!state.busy && !state.isUncertain && !hasExpired(state)}
              />
            )}
            <Message params={params} state={state} />
          </View>
          {/* A choice removes the price and the notes at the end, which moves the list. A second
              tap must not make another choice then. */}
          <FirstMoment
            of={[state.wishes.payment, state.offer?.quote.quoteId, state.message].join()}
          />
        </ScrollView>
        <Foot search={search} params={params} state={state} next={next} />
      </View>
      {/* A second tap on the home's button must not change the number of seats. */}
      <FirstMoment />
    </SafeAreaView>
  );
}

const METHODS: Record<OfferedPaymentMethod, { title: string; icon: IconName }> = {
  KELTO_BALANCE: { title: 'Saldo KELTO', icon: 'wallet-outline' },
  PAGO_MOVIL: { title: 'Pago Móvil', icon: 'phone-portrait-outline' },
  CASH: { title: 'Efectivo en bolívares', icon: 'cash-outline' },
  USD_CASH: { title: 'Efectivo en dólares', icon: 'logo-usd' },
};

const amountOf = (method: PaymentMethod, state: SearchState, { directions }: AutomaticParams) =>
  (isKeltosTreat(method, state) && FREE) ||
  amountText(method, {
    estimates: estimatesUsd(state.wishes, directions),
    quote: liveQuote(state),
    rate: state.rate,
  });

function Payment({ search: { choose }, params, state }: PartProps) {
  const { wishes, balanceUsd, hasFreeRide, busy, isUncertain } = state;
  if (params.demoRunId) {
    return (
      <Note icon="information-circle-outline">
        Selecciona el método de pago al revisar la cotización de prueba.
      </Note>
    );
  }
  const balance = balanceUsd === null ? 'Por verificar' : moneyUsd(balanceUsd);
  const subtitles: Record<OfferedPaymentMethod, string> = {
    KELTO_BALANCE: hasFreeRide
      ? 'Tu viaje gratis · lo paga Kelto'
      : `Disponible: ${balance} · Débito al abordar`,
    PAGO_MOVIL: 'Transferencia a KELTO · Verificación automática',
    CASH: 'Paga al conductor',
    USD_CASH: 'Paga al conductor',
  };
  return (
    <RideSection icon="wallet-outline" title="Forma de pago">
      {OFFERED_PAYMENT_METHODS.map((method) => (
        <RidePaymentOption
          key={method}
          {...METHODS[method]}
          subtitle={subtitles[method]}
          amount={amountOf(method, state, params)}
          recommended={method === 'KELTO_BALANCE'}
          selected={wishes.payment === method}
          disabled={busy || isUncertain}
          onPress={() => choose({ payment: method })}
        />
      ))}
    </RideSection>
  );
}

/** The vehicle that the quote is based on. Another one may come for the same price. */
function Reference({ quote, canConfirm }: { quote: Quote; canConfirm: boolean }) {
  const { styles } = useThemed(sheet);
  const vehicle = quote.selectedVehicle;
  const walk = objectRows<QuoteOption>(quote.pickupOptions).find(
    ({ mode }) => mode === 'WALK_TO_PICKUP',
  );
  const minutes = displayedNumber(walk?.vehicleEtaMinutes) ?? '—';
  const meters = displayedNumber(quote.pickupWalkMeters) ?? '—';
  const comfort = vehicle?.airConditioningEnabled ? 'Con aire' : 'Sin aire';
  return (
    <RideSection icon="car-sport-outline" title="Unidad de referencia para cotizar">
      <Text style={styles.strong}>
        {`${vehicle?.driverName || 'Conductor KELTO'} · ${vehicle?.unit?.code || 'KELTO'} · ${comfort}`}
      </Text>
      <Text style={styles.text}>{`Llegada aprox. ${minutes} min · ${meters} m a pie`}</Text>
      <Text style={styles.text}>Podrá asignarse otra unidad con el mismo precio y recogida.</Text>
      {canConfirm && (
        <Text style={styles.strong}>Aún no has pedido el viaje: revisa el total y confírmalo.</Text>
      )}
    </RideSection>
  );
}

function Message({ params, state }: Omit<PartProps, 'search'>) {
  const { message } = state;
  const issue = state.offer ? searchPaymentIssue(state) : null;
  const isExpired = hasExpired(state);
  const own = !lacksPayment(params, state.wishes) && message !== issue ? message : '';
  if (!own && !isExpired) return null;
  return (
    <Note icon="alert-circle-outline" tone="warning">
      {own || 'Cotización vencida. Vuelve a buscar.'}
    </Note>
  );
}

function Foot({ search, params, state, next }: PartProps & { next: () => unknown }) {
  const { styles } = useThemed(sheet);
  const { wishes, busy, isUncertain, message } = state;
  const quote = liveQuote(state);
  const hasEstimate = estimatesUsd(wishes, params.directions).length > 0;
  const method = wishes.payment ?? 'USD_CASH';
  const unknown = isInBolivars(method) ? 'Bs —' : '—';
  const total = amountOf(method, state, params) || (hasEstimate || quote ? unknown : 'Por cotizar');
  const label = isUncertain
    ? 'Reintentar solicitud'
    : needsPlanner(wishes)
      ? 'Elegir destino'
      : quote
        ? 'Confirmar viaje'
        : 'Buscar Kelto';
  const isUnpaid = lacksPayment(params, state.wishes) && !busy;
  const issue = quote && !isUncertain && !busy ? searchPaymentIssue(state) : null;
  const hint = isUnpaid ? 'Selecciona el método de pago para continuar.' : issue;
  const back = useWayBack('/passenger/(tabs)');
  return (
    <View style={styles.foot}>
      <RideTotal
        title={quote || !hasEstimate ? 'Total del viaje' : 'Tarifa estimada'}
        total={total}
      />
      <View>
        <RideFooter
          label={label}
          back={back}
          next={next}
          busy={busy}
          disabled={false}
          backDisabled={busy}
        />
        <View {...ANNOUNCED_NEWS}>
          {!!hint && (
            // If a press can't do anything, render the hint again. Otherwise, screen readers
            // wouldn't repeat it.
            <Text
              key={String(message === hint)}
              style={[styles.text, styles.hint, (issue || message) && styles.danger]}
            >
              {hint}
            </Text>
          )}
        </View>
      </View>
      {isUncertain && (
        <Press disabled={busy} onPress={search.checkState} style={styles.check}>
          <Text style={styles.checkWord}>Comprobar estado y volver a buscar</Text>
        </Press>
      )}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  page: { flex: 1, backgroundColor: c.background },
  column: {
    flex: 1,
    width: '100%',
    maxWidth: 760,
    alignSelf: 'center',
    paddingHorizontal: 14,
    paddingTop: 10,
  },
  // No space below it: the page would be cut off before the buttons begin.
  scroll: { marginTop: 9 },
  body: { gap: 9, paddingBottom: 12 },
  found: { gap: 9 },
  strong: { fontFamily: fonts.bold, fontSize: 13, color: c.text },
  text: { fontFamily: fonts.medium, fontSize: 11.5, lineHeight: 16, color: c.muted },
  hint: { marginTop: 8 },
  danger: { color: c.danger },
  foot: {
    gap: 8,
    marginHorizontal: -14,
    paddingHorizontal: 14,
    paddingTop: 10,
    paddingBottom: 8,
    borderTopWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surface,
  },
  check: { minHeight: 44, alignItems: 'center', justifyContent: 'center' },
  checkWord: { fontFamily: fonts.bold, fontSize: 13, color: c.blueText },
}));
