/*
 * Lets a signed-in user link the account to a chat, or undo that link. WhatsApp draws the page and
 * mounts Link only when there is a user; Link calls `useWhatsApp` and shows one of two cards,
 * depending on `link.linked`. Unlinked picks the alerts and gets a code to send in the chat, then
 * asks for an update; Linked shows the alerts and unlinks in two steps. Both cards work on the
 * same hook result, so neither keeps state of its own.
 */
import { ScrollView, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';

import { useAuth } from '@/core/session/AuthProvider';
import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { ANNOUNCED_ERROR, ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { FirstMoment } from '@/core/ui/FirstMoment';
import { Icon } from '@/core/ui/Icon';
import { KeltoBackground } from '@/core/ui/KeltoBackground';
import { Press } from '@/core/ui/Press';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import { PageHeader } from '@/driver/kit/PageHeader';

import { useWhatsApp } from './useWhatsApp';

/** Links the account to Kelto's official chat, or unlinks it. */
export function WhatsApp() {
  const { styles, colors } = useThemed(sheet);
  // Link has the user's id and role in its key, so a change of either mounts it anew. Without
  // that, state held for one account or role, such as a code on the screen, could remain for the
  // next.
  const { user } = useAuth();
  return (
    <SafeAreaView style={styles.page}>
      <KeltoBackground />
      <PageHeader title="WhatsApp KELTO" style={styles.column} />
      <ScrollView contentContainerStyle={[styles.column, styles.content]}>
        <Card style={styles.row}>
          <Icon name="shield-checkmark" size={24} color={colors.tealDark} />
          <Text style={[styles.text, styles.fill]}>
            Vincula tu cuenta con el chat oficial de KELTO. No compartas tu contraseña, datos
            bancarios ni códigos de acceso con terceros.
          </Text>
        </Card>
        {user ? (
          <Link key={`${user.id} ${user.role}`} />
        ) : (
          <Card>
            <Text style={styles.text}>Inicia sesión para continuar.</Text>
          </Card>
        )}
        <Card style={styles.row}>
          <Icon name="information-circle-outline" size={24} color={colors.muted} />
          <Text style={[styles.note, styles.fill]}>
            La aplicación nativa sigue siendo necesaria para conducir, transmitir GPS y confirmar
            operaciones del viaje.
          </Text>
        </Card>
      </ScrollView>
    </SafeAreaView>
  );
}

/**
 * The hook is called here rather than in the two cards, so its state outlives the change from one
 * card to the other.
 */
function Link() {
  const { styles, colors } = useThemed(sheet);
  const whatsApp = useWhatsApp();
  const { link, busy, error, isWaiting } = whatsApp;
  // While something is under way the spinner shows even next to an error; mere waiting shows it
  // only without one, so a failed first read leaves the error alone. An error doesn't hide the
  // card if `link` is known. Until it is known there is no card, since either one could be wrong.
  return (
    <>
      {!!error && (
        <Text {...ANNOUNCED_ERROR} style={styles.error}>
          {error}
        </Text>
      )}
      {(busy || (isWaiting && !error)) && <Spinner color={colors.navy} />}
      {link && (link.linked ? <Linked {...whatsApp} /> : <Unlinked {...whatsApp} />)}
    </>
  );
}

/**
 * Taken from the hook itself, so a value renamed or removed there shows up as a type error in the
 * cards.
 */
type Props = ReturnType<typeof useWhatsApp>;

/**
 * A missing value reads as 'No'.
 */
const yesOrNo = (answer: boolean | undefined) => (answer ? 'Sí' : 'No');

/**
 * Link has already checked `link`, but Props doesn't carry that check, hence the `link?.` below.
 * The first button only calls `askToUnlink`; once `isConfirming` is set, it gives way to one that
 * calls `unlink` and one that goes back through `keepLink`. All of them are disabled while busy,
 * so a second press can't start another request.
 */
function Linked({ link, busy, isConfirming, askToUnlink, keepLink, unlink }: Props) {
  const { styles } = useThemed(sheet);
  return (
    <Card style={styles.card}>
      <Text accessibilityRole="header" style={styles.title}>
        WhatsApp vinculado
      </Text>
      <Text style={styles.strong}>
        {`Viajes de pasajero: ${yesOrNo(link?.rideAlerts)} · Alertas de conductor: ${yesOrNo(link?.driverAlerts)}`}
      </Text>
      <Text style={styles.text}>
        Las alertas se envían a ese chat. Para cambiar el teléfono o tus preferencias, desvincula y
        vuelve a vincular.
      </Text>
      {isConfirming ? (
        <View style={styles.choices}>
          <Button
            kind="danger"
            label="Confirmar desvinculación"
            disabled={busy}
            onPress={() => void unlink()}
          />
          <Button kind="quiet" label="Volver" disabled={busy} onPress={keepLink} />
          <FirstMoment />
        </View>
      ) : (
        <Button kind="quiet" label="Desvincular WhatsApp" disabled={busy} onPress={askToUnlink} />
      )}
    </Card>
  );
}

/**
 * An account with both roles sees both toggles. The button looks at both flags, even one whose
 * toggle isn't shown, so the hook must keep the flag of a missing role false. Otherwise a driver
 * with nothing ticked could ask for a code.
 */
function Unlinked(whatsApp: Props) {
  const { styles } = useThemed(sheet);
  const { isPassenger, isDriver, rideAlerts, driverAlerts, code, busy } = whatsApp;
  // The word and the code form one selectable text, so that copying it gives the complete message,
  // such as 'VINCULAR 123456'. Asking for another code stays possible while one is shown.
  return (
    <Card style={styles.card}>
      <Text accessibilityRole="header" style={styles.title}>
        ¿Qué deseas habilitar?
      </Text>
      {isPassenger && (
        <Toggle
          label="Solicitar viajes y recibir alertas de mis viajes"
          ticked={rideAlerts}
          onPress={whatsApp.toggleRideAlerts}
        />
      )}
      {isDriver && (
        <Toggle
          label="Recibir avisos de pasajeros compatibles (aceptación en la app)"
          ticked={driverAlerts}
          onPress={whatsApp.toggleDriverAlerts}
        />
      )}
      <Text style={styles.text}>
        Autorizas el envío de avisos y datos de tus viajes a tu chat vinculado. El seguimiento del
        conductor solo está disponible durante un viaje asignado. Puedes revocar este acceso aquí o
        enviando DESVINCULAR al bot.
      </Text>
      <Button
        label={code ? 'Generar otro código' : 'Generar código de vinculación'}
        disabled={busy || (!rideAlerts && !driverAlerts)}
        disabledOpacity={0.5}
        onPress={() => void whatsApp.requestCode()}
      />
      {!!code && (
        <View {...ANNOUNCED_NEWS} style={styles.code}>
          <Text style={styles.text}>
            Copia este mensaje y envíalo al número oficial de WhatsApp publicado por KELTO
          </Text>
          <Text selectable style={styles.codeText}>{`VINCULAR ${code}`}</Text>
          <Text style={styles.note}>
            Válido durante cinco minutos. No lo compartas con otros contactos.
          </Text>
          <Button
            kind="quiet"
            label="Ya envié el código · Actualizar"
            disabled={busy}
            onPress={whatsApp.look}
          />
        </View>
      )}
    </Card>
  );
}

/**
 * `ticked` comes from the hook and the toggle keeps no copy, so a press changes the box only once
 * the hook has changed its flag.
 */
interface ToggleProps {
  label: string;
  ticked: boolean;
  onPress: () => void;
}

/**
 * The whole row is the checkbox, so pressing the label works too. `aria-checked` tells a screen
 * reader the state that the icon and its colour show to the eye.
 */
function Toggle({ label, ticked, onPress }: ToggleProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Press
      accessibilityRole="checkbox"
      aria-checked={ticked}
      onPress={onPress}
      style={styles.toggle}
    >
      <Icon
        name={ticked ? 'checkbox-outline' : 'square-outline'}
        size={25}
        color={ticked ? colors.tealDark : colors.muted}
      />
      <Text style={[styles.strong, styles.fill]}>{label}</Text>
    </Press>
  );
}

/**
 * Header and content share `column`, so their edges line up in wide windows: at 1000, both are 620
 * wide and centred. In `content`, `paddingTop` overrides `padding` for the top side only.
 */
const sheet = createThemedStyleSheet((c) => ({
  page: { flex: 1, backgroundColor: c.bg },
  fill: { flex: 1 },
  column: { width: '100%', maxWidth: 620, alignSelf: 'center' },
  content: { gap: 12, padding: 14, paddingTop: 4 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  card: { gap: 13 },
  choices: { gap: 9 },
  title: { ...texts.section, color: c.text },
  strong: { ...texts.strong, lineHeight: 20, color: c.text },
  text: { ...texts.body, fontSize: 14, lineHeight: 20, color: c.text },
  note: { ...texts.note, lineHeight: 17, color: c.muted },
  error: { ...texts.strong, lineHeight: 20, color: c.danger },
  toggle: { flexDirection: 'row', alignItems: 'center', gap: 11, minHeight: 48 },
  code: {
    gap: 10,
    padding: 14,
    borderWidth: 1.5,
    borderRadius: 16,
    borderColor: c.lime,
    backgroundColor: c.surfaceAlt,
  },
  codeText: {
    fontFamily: fonts.black,
    fontSize: 22,
    letterSpacing: 1,
    textAlign: 'center',
    color: c.text,
  },
}));
