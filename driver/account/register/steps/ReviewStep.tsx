import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { bankOf, gradeLabel } from '@/domain/driverApplication';

import { displayDate } from '../dates';
import { Intro, ReviewRow } from '../fields';
import { seatsOf } from '../form';
import type { ApplicationFormState, DriverTermsState } from '../useApplicationForm';

const TERMS: Record<DriverTermsState, string> = {
  accepted: 'Aceptados y registrados en Kelto',
  checking: 'Comprobando aceptación…',
  required: 'Pendientes · Lee y acepta para continuar',
  error: 'No se pudo verificar. Toca para consultar.',
};

export function ReviewStep({ form, terms, openConsent }: ApplicationFormState) {
  const { styles, colors } = useThemed(sheet);
  const isAccepted = terms === 'accepted';
  const air = form.airConditioning === 'YES' ? 'Sí' : 'No';
  return (
    <>
      <Intro
        icon="shield-checkmark-outline"
        title="Revisa tu postulación"
        text="Al enviarla, Kelto verificará tus datos y documentos antes de habilitarte para operar."
      />
      <Card style={styles.rows}>
        <ReviewRow
          icon="person-outline"
          title="Cuenta Kelto"
          value={`${form.name} · ${form.email}`}
        />
        <ReviewRow icon="card-outline" title="Documento" value={form.documentId} />
        <ReviewRow
          icon="home-outline"
          title="Residencia"
          value={`${form.city}, ${form.state} · ${form.address}`}
        />
        <ReviewRow
          icon="document-text-outline"
          title="Licencia"
          value={`${gradeLabel(form.licenseType)} · vence ${displayDate(form.licenseExpiresAt)}`}
        />
        <ReviewRow
          icon="car-sport-outline"
          title="Vehículo"
          value={`${form.make} ${form.model} · ${form.plate} · ${seatsOf(form)} puestos · Aire acondicionado: ${air}`}
        />
        <ReviewRow
          icon="wallet-outline"
          title="Cobro"
          value={`${bankOf(form.bankCode)?.name ?? form.bankCode} · ${form.payoutPhone || form.phone}`}
        />
      </Card>
      <View style={styles.notice}>
        <Icon name="information-circle-outline" size={21} color={colors.blueText} />
        <Text style={styles.noticeText}>
          Tu cuenta de pasajero seguirá funcionando mientras el administrador revisa tu solicitud.
          La modalidad conductor se habilitará cuando sea aprobada.
        </Text>
      </View>
      <Press
        accessibilityLabel={
          isAccepted
            ? 'Términos de conductor aceptados. Consultar documento'
            : 'Leer y aceptar términos de conductor'
        }
        onPress={openConsent}
        style={[styles.terms, isAccepted && styles.accepted]}
      >
        <Icon
          name={isAccepted ? 'checkmark-circle' : 'document-text-outline'}
          size={23}
          color={isAccepted ? colors.green : colors.tealDark}
        />
        <View style={styles.words}>
          <Text style={styles.title}>Términos de conductor</Text>
          <Text style={[styles.note, isAccepted && styles.acceptedText]}>{TERMS[terms]}</Text>
        </View>
        <Icon
          name={isAccepted ? 'checkmark' : 'chevron-forward'}
          size={20}
          color={isAccepted ? colors.green : colors.muted}
        />
      </Press>
      <Text style={styles.privacy}>
        Tus documentos son privados y se utilizan para revisar tu postulación y mantener la
        seguridad de la plataforma.
      </Text>
      <Text style={styles.privacy}>
        Los pasajeros solo ven tu foto de perfil y la foto frontal de tu vehículo.
      </Text>
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  rows: { gap: 13, padding: 14 },
  notice: {
    flexDirection: 'row',
    gap: 10,
    padding: 13,
    borderRadius: 16,
    backgroundColor: c.softBlue,
  },
  noticeText: { ...texts.body, flex: 1, lineHeight: 18, color: c.text },
  terms: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    minHeight: 64,
    padding: 13,
    borderRadius: 16,
  },
  accepted: { borderColor: c.green, backgroundColor: c.successSoft },
  words: { flex: 1, minWidth: 0, gap: 2 },
  title: { ...texts.strong, color: c.text },
  note: { ...texts.note, color: c.muted },
  acceptedText: { color: c.text },
  privacy: { ...texts.note, lineHeight: 17, textAlign: 'center', color: c.muted },
}));
