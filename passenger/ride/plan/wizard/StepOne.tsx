import { useEffect, useRef } from 'react';
import { Text, TextInput, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { FirstMoment } from '@/core/ui/FirstMoment';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { Spinner } from '@/core/ui/Spinner';
import { pointOf } from '@/domain/coordinates';

import { requestVisual as visual } from '../../requestVisual';
import { usePlan, usePlanActions } from '../plannerContext';
import { fareFigures, isQuoteValid, isServerDemo, matchedQuote } from '../quoteFigures';
import { optionLabel, quoteOptions, smartDestination } from '../quoteWays';
import type { PlanState } from '../state';
import { isSamePlace } from '../suggestions';
import { routeTexts } from './texts';

const isSaved = ({ savedPlaces, destination }: PlanState) =>
  destination !== null &&
  savedPlaces.some((place) =>
    isSamePlace(place, { address: destination.address, ...pointOf(destination) }),
  );

/** Shows the route, whether the destination is on a trayecto, and a button to save the place. */
export function StepOne() {
  const { styles, colors } = useThemed(sheet);
  const { km, minutes } = usePlan(routeTexts);
  const saved = usePlan(isSaved);
  const { toggleSaveForm } = usePlanActions();
  const isAimed = usePlan(({ params }) => Boolean(params.quickUnitId || params.demoUnitId));
  return (
    <View style={styles.card}>
      <View style={styles.row}>
        <Icon name="checkmark-circle" size={20} color={colors.green} />
        <Text style={styles.ready}>Ruta lista</Text>
        <Press
          accessibilityState={{ selected: saved, disabled: saved }}
          disabled={saved}
          disabledOpacity={1}
          onPress={toggleSaveForm}
          style={[styles.save, saved && styles.saved]}
        >
          <Icon name={saved ? 'bookmark' : 'bookmark-outline'} size={15} color={colors.blueText} />
          <Text style={styles.saveWord}>{saved ? 'Guardado' : 'Guardar'}</Text>
        </Press>
      </View>
      <Text style={styles.facts}>{`${km} · ${minutes}`}</Text>
      {!isAimed && <Analysis />}
      {!saved && <SaveForm />}
    </View>
  );
}

function Analysis() {
  const { styles } = useThemed(sheet);
  const lines = usePlan(analysis);
  const isLocalDemo = usePlan((state) => state.demo !== null && !isServerDemo(state));
  return (
    <View style={styles.analysis}>
      <View style={styles.row}>
        <Text style={styles.analysisTitle}>Análisis de tu destino</Text>
        {isLocalDemo && <Text style={styles.hint}>Prueba local</Text>}
      </View>
      {lines.map((line) => (
        <Text key={line} style={styles.line}>
          {line}
        </Text>
      ))}
    </View>
  );
}

function analysis(state: PlanState): string[] {
  const quote = matchedQuote(state);
  if (!quote) {
    return [
      state.isQuoting || state.isRouting
        ? 'Verificando trayecto y desvíos…'
        : 'Cotización pendiente. Continúa para verificar las opciones.',
    ];
  }
  const { status } = smartDestination(quote);
  const { corridor, direct } = quoteOptions(state);
  const place =
    status === 'on'
      ? 'Tu destino está sobre el trayecto.'
      : status === 'off'
        ? 'Tu destino está fuera del trayecto. Compara las opciones de bajada.'
        : quote.coverageAvailable === false
          ? 'No encontramos un trayecto compatible.'
          : 'Ubicación respecto al trayecto por verificar.';
  return [
    quote.compatibleRoute?.name ?? '',
    place,
    isQuoteValid(state) ? `Precio con configuración actual · ${fareFigures(state).totalText}` : '',
    status !== 'on' && corridor ? `Bajar y caminar · ${optionLabel(corridor, true)}` : '',
    status !== 'on' && direct ? `Bajada en destino · ${optionLabel(direct, false)}` : '',
    quote.availabilityStatus === 'WAITING_COMPATIBLE_UNIT'
      ? 'Sin unidad compatible confirmada ahora.'
      : '',
  ].filter(Boolean);
}

function SaveForm() {
  const { styles, colors } = useThemed(sheet);
  const isOpen = usePlan(({ saveFormIsOpen }) => saveFormIsOpen);
  const name = usePlan(({ saveName }) => saveName);
  const isSaving = usePlan((state) => state.isSaving);
  const { nameSavedPlace, saveSelectedPlace } = usePlanActions();
  const field = useRef<TextInput>(null);
  // The form opens below the visible part of the page. Focusing its field scrolls to it.
  useEffect(() => {
    if (isOpen) field.current?.focus();
  }, [isOpen]);
  if (!isOpen) return null;
  return (
    // The row must be a view of its own. When a field moves within its view, Android selects what has
    // been typed so far.
    <View collapsable={false} style={styles.row}>
      <TextInput
        ref={field}
        accessibilityLabel="Nombre del lugar"
        value={name}
        onChangeText={nameSavedPlace}
        placeholder="Casa, Trabajo, Gimnasio…"
        placeholderTextColor={colors.muted}
        // It opens with the destination's name. Typing replaces that.
        selectTextOnFocus
        maxLength={40}
        returnKeyType="done"
        onSubmitEditing={() => void saveSelectedPlace()}
        style={styles.field}
      />
      <Press
        accessibilityLabel="Guardar lugar"
        disabled={isSaving}
        onPress={saveSelectedPlace}
        style={styles.confirm}
      >
        {isSaving ? (
          <Spinner size="small" color={colors.onLime} />
        ) : (
          <Icon name="checkmark" size={20} color={colors.onLime} />
        )}
      </Press>
      {/* The page scrolls to the form, and may bring its button below a second tap on "Guardar". */}
      <FirstMoment />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    gap: 9,
    padding: 12,
    borderRadius: visual.cardRadius,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  ready: { flex: 1, fontFamily: fonts.black, fontSize: 14, color: c.text },
  save: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    minHeight: 44,
    paddingHorizontal: 12,
    borderRadius: 12,
    backgroundColor: c.surfaceAlt,
  },
  saved: { backgroundColor: c.infoSoft },
  saveWord: { fontFamily: fonts.bold, fontSize: 12, color: c.blueText },
  facts: { fontFamily: fonts.bold, fontSize: 13, color: c.muted },
  analysis: { gap: 4, padding: 10, borderRadius: 12, backgroundColor: c.surfaceAlt },
  analysisTitle: { flex: 1, fontFamily: fonts.black, fontSize: 12, color: c.text },
  hint: { fontFamily: fonts.medium, fontSize: 11, color: c.muted },
  line: { fontFamily: fonts.medium, fontSize: 12, lineHeight: 17, color: c.text },
  field: {
    flex: 1,
    minHeight: 46,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: 12,
    borderColor: c.line,
    fontFamily: fonts.medium,
    fontSize: 14,
    color: c.text,
    backgroundColor: c.surfaceAlt,
  },
  confirm: {
    width: 46,
    height: 46,
    borderRadius: 12,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.lime,
  },
}));
