import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

import type { AlertWishes } from '../news/nextAlertRules';
import type { HomeOnScreen } from '../useHomeScreen';
import { Choices } from './Choices';

const COMFORTS = [
  { value: 'ANY', label: 'Todos los vehículos', icon: 'car-sport-outline' },
  { value: 'AIR', label: 'Con aire acondicionado', icon: 'snow-outline' },
  { value: 'NO_AIR', label: 'Sin aire acondicionado', icon: 'leaf-outline' },
] as const;

/** The alert for the next vehicle, and which vehicles the map shows. */
export function AlertRow({ home }: { home: HomeOnScreen }) {
  const { styles, colors } = useThemed(sheet);
  const { alert, choices } = home;
  const { active, isOpen, isPossible } = alert;
  function toggle() {
    alert.setIsOpen(!isOpen);
    // If the window isn't tall enough, close the panel to make room for the settings, even if the
    // passenger opened it.
    if (!isOpen && choices.isPanelOpen) home.choose({ isPanelOpen: undefined });
  }
  return (
    <>
      <View style={styles.row}>
        <Press
          accessibilityLabel="Avisar próximo KELTO"
          aria-expanded={isOpen}
          disabled={!isPossible}
          disabledOpacity={0.5}
          onPress={toggle}
          style={styles.main}
        >
          <Icon
            name={active ? 'notifications' : 'notifications-outline'}
            size={18}
            color={colors.blueText}
          />
          <Text numberOfLines={3} style={styles.text}>
            {active ? alert.text : 'Avisar próximo KELTO'}
          </Text>
        </Press>
        {active && alert.found && (
          <Press
            accessibilityLabel="Ver KELTO disponible"
            onPress={alert.openFound}
            style={styles.tool}
          >
            <Icon name="arrow-forward" size={19} color={colors.blueText} />
          </Press>
        )}
        {active ? (
          <Press
            accessibilityLabel="Cancelar aviso próximo KELTO"
            disabled={alert.busy}
            onPress={() => void alert.clear()}
            style={styles.tool}
          >
            <Icon name="close" size={19} color={colors.muted} />
          </Press>
        ) : (
          <Press
            accessibilityLabel="Configurar aviso"
            disabled={!isPossible}
            onPress={toggle}
            style={styles.tool}
          >
            <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={19} color={colors.muted} />
          </Press>
        )}
        <Choices
          label="Confort"
          isLabelHidden
          options={COMFORTS}
          value={choices.comfort}
          onChange={(comfort) => home.choose({ comfort })}
        />
      </View>
      {isOpen && <AlertSettings home={home} />}
      {alert.message !== '' && (
        <Text {...ANNOUNCED_NEWS} style={styles.text}>
          {alert.message}
        </Text>
      )}
    </>
  );
}

const SEATS = ([1, 2, 3, 4] as const).map((value) => ({ value, label: String(value) }));
const MINUTES = ([5, 10, 15, 30] as const).map((value) => ({ value, label: `${value} min` }));
const WISHED_COMFORTS: { value: AlertWishes['comfort']; label: string }[] = [
  { value: 'ANY', label: 'Cualquiera' },
  { value: 'AIR', label: 'Con aire' },
  { value: 'NO_AIR', label: 'Sin aire' },
];

function AlertSettings({ home: { alert, shown } }: { home: HomeOnScreen }) {
  const { styles } = useThemed(sheet);
  const { wishes, wish } = alert;
  return (
    <View>
      <Choices
        label="Puestos necesarios"
        options={SEATS}
        value={wishes.seats}
        onChange={(seats) => wish({ seats })}
      />
      <Choices
        label="Confort"
        options={WISHED_COMFORTS}
        value={wishes.comfort}
        onChange={(comfort) => wish({ comfort })}
      />
      <Choices
        label="Tiempo máximo de aviso"
        options={MINUTES}
        value={wishes.minutes}
        onChange={(minutes) => wish({ minutes })}
      />
      <Button
        label={alert.busy ? 'Activando…' : 'Activar aviso · sin reservar'}
        disabled={alert.busy}
        onPress={() => void alert.activate()}
        style={styles.activate}
      />
      <Text style={styles.note}>
        {shown.isDemoRoute
          ? 'Funciona mientras usas el mapa.'
          : 'Te avisamos también con la app cerrada si tienes notificaciones Android habilitadas.'}{' '}
        Tú confirmas la solicitud.
      </Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center' },
  main: {
    flex: 1,
    minWidth: 120,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 7,
    minHeight: 44,
  },
  text: { ...texts.label, flexShrink: 1, color: c.text },
  tool: { width: 40, height: 44, alignItems: 'center', justifyContent: 'center' },
  activate: { marginVertical: 6 },
  note: { ...texts.note, color: c.muted },
}));
