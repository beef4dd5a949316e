import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_ERROR, ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { DialogCard, DialogHead } from '@/core/ui/DialogCard';
import { useClientProfile } from '@/passenger/kit/passengerProfile';

import { sosOf } from '../figures';
import { useRide, useRideActions } from '../rideContext';
import { useSupport } from '../view/SafetyPanel';

/** Lets the passenger call for urgent help, and shows whether support has received the call. */
export function SafetyDialog() {
  const { styles, colors } = useThemed(sheet);
  const { shut, activateEmergency, callEmergencyContact } = useRideActions();
  const { openSupport, openUrgentChat } = useSupport();
  const isOpen = useRide(({ dialogs }) => dialogs.includes('safety'));
  const sos = useRide(sosOf);
  const { answer, error } = sos ?? {};
  const isSending = useRide(({ isSendingSos }) => isSendingSos);
  const { data: profile } = useClientProfile();
  if (!isOpen) return null;
  // From the first call for help on, even if it fails: without mobile data, the phone can still make
  // calls.
  const contact = sos && (answer?.emergencyPhone || profile?.emergencyPhone);
  // During a new call, hide the success of the last one, until it is known whether the new one has
  // arrived.
  const isHeard = Boolean(answer) && !error && !isSending;
  const title = isHeard ? 'SOS activado' : '¿Necesitas ayuda urgente?';
  const close = () => !isSending && shut('safety');
  return (
    <DialogCard
      title={title}
      news={sos}
      onBack={close}
      // The buttons stay in sight, however long the text is.
      footer={
        <>
          {!!error && (
            <Text {...ANNOUNCED_ERROR} style={styles.error}>
              {error}
            </Text>
          )}
          {answer && (
            <Button
              icon="chatbubble-ellipses"
              label="Abrir chat urgente"
              onPress={openUrgentChat}
            />
          )}
          {!!contact && (
            <Button
              kind="quiet"
              icon="call"
              label="Llamar a mi contacto de emergencia"
              onPress={() => void callEmergencyContact(contact)}
            />
          )}
          {/* Keep the button after a call for help. Once support has closed the case, only a
              new call reaches them. */}
          <Button
            kind="danger"
            label={isSending ? 'Activando SOS…' : 'Activar SOS ahora'}
            waiting={isSending}
            disabled={isSending}
            onPress={() => void activateEmergency()}
          />
          {!answer && (
            <Button
              kind="quiet"
              label="Hablar con soporte"
              disabled={isSending}
              onPress={openSupport}
            />
          )}
          <Button kind="quiet" label="Cerrar" disabled={isSending} onPress={close} />
        </>
      }
    >
      {/* Announced after a call for help, since the label of the pressed button is the same
          before and after. */}
      <View {...ANNOUNCED_NEWS}>
        <DialogHead
          icon={isHeard ? 'shield-checkmark' : 'warning'}
          color={isHeard ? colors.green : colors.danger}
          kicker="SEGURIDAD KELTO"
          title={title}
          text={
            isHeard
              ? 'Soporte recibió un caso urgente con el viaje, conductor, vehículo y la última ubicación disponible.'
              : 'Al activar SOS enviaremos a soporte los datos de este viaje y la última ubicación disponible del vehículo.'
          }
        />
      </View>
      {!isHeard && (
        <Text style={styles.note}>
          Si estás en peligro inmediato, contacta también a los servicios de emergencia de tu
          localidad.
        </Text>
      )}
    </DialogCard>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  note: {
    fontFamily: fonts.medium,
    fontSize: 12.5,
    lineHeight: 17,
    textAlign: 'center',
    color: c.muted,
  },
  error: { fontFamily: fonts.bold, fontSize: 13, textAlign: 'center', color: c.danger },
}));
