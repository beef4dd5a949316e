import { Text, View } from 'react-native';

import { PUBLIC_PRIVACY_URL, PUBLIC_TERMS_URL } from '@/core/settings';
import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { Icon, type IconName } from '@/core/ui/Icon';
import { LegalConsentModal } from '@/core/ui/LegalConsentModal';
import { Press } from '@/core/ui/Press';
import { ProfilePageHeader } from '@/core/ui/ProfilePageHeader';
import { texts } from '@/core/ui/texts';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { InlineNotice, ModuleHero } from '@/passenger/kit/pageKit';
import { Screen } from '@/passenger/kit/Screen';

import { useLegalPage } from './useLegalPage';

const PROMISES: { icon: IconName; title: string; text: string }[] = [
  {
    icon: 'location-outline',
    title: 'Ubicación',
    text: 'La ubicación se utiliza para encontrar puntos de recogida, verificar cobertura, seguir el vehículo asignado y completar funciones de seguridad durante un viaje.',
  },
  {
    icon: 'card-outline',
    title: 'Pagos',
    text: 'Los movimientos de saldo, recargas y viajes quedan asociados a tu cuenta para conciliación, reembolsos y soporte.',
  },
  {
    icon: 'people-outline',
    title: 'Viajes compartidos',
    text: 'Otros pasajeros no reciben tu información privada. La información visible durante la operación se limita a lo necesario para prestar el servicio.',
  },
  {
    icon: 'trash-outline',
    title: 'Control de tu cuenta',
    text: 'Puedes cambiar tus datos, revocar sesiones y solicitar la eliminación de tu cuenta desde Seguridad.',
  },
];

export function LegalPage() {
  const { styles } = useThemed(sheet);
  const page = useLegalPage();
  return (
    <Screen>
      <OfflineBar />
      <ProfilePageHeader title="Privacidad y términos" subtitle="Cómo cuidamos tu información" />
      <View style={styles.page}>
        <ModuleHero
          icon="shield-checkmark"
          title="Tu información de movilidad merece cuidado"
          description="Kelto utiliza ubicación, datos de viaje y datos de cuenta únicamente para operar funciones como búsqueda de vehículos compatibles, recogida, seguridad, pagos y soporte."
        />
        {PROMISES.map((promise) => (
          <LegalCard key={promise.title} {...promise} />
        ))}
        <Text style={styles.section}>DOCUMENTOS</Text>
        <DocumentRow
          icon="document-text-outline"
          title="Política de privacidad"
          onPress={() => void page.openDocument(PUBLIC_PRIVACY_URL)}
        />
        <DocumentRow
          icon="reader-outline"
          title="Términos y condiciones"
          onPress={() => void page.openDocument(PUBLIC_TERMS_URL)}
        />
        {page.isMissing && (
          <>
            <InlineNotice
              tone="warning"
              text="Esta cuenta no tiene registrada la aceptación de la versión vigente. Puedes confirmarla una vez desde aquí. Si ya la aceptaste, KELTO volverá a comprobarlo."
            />
            <Button label="Revisar y aceptar términos vigentes" onPress={page.showTerms} />
          </>
        )}
        {!!page.message && (
          <Text {...ANNOUNCED_NEWS} style={styles.message}>
            {page.message}
          </Text>
        )}
      </View>
      <LegalConsentModal
        visible={page.isReading}
        type="PASSENGER_TERMS"
        onClose={page.hideTerms}
        onAccept={page.accept}
      />
    </Screen>
  );
}

interface CardProps {
  icon: IconName;
  title: string;
  text: string;
}

function LegalCard({ icon, title, text }: CardProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Card style={styles.row}>
      <Icon name={icon} size={21} color={colors.tealDark} />
      <View style={styles.words}>
        <Text style={styles.title}>{title}</Text>
        <Text style={styles.text}>{text}</Text>
      </View>
    </Card>
  );
}

function DocumentRow({ icon, title, onPress }: Omit<CardProps, 'text'> & { onPress: () => void }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Press accessibilityRole="link" onPress={onPress}>
      <Card style={[styles.row, styles.document]}>
        <Icon name={icon} size={21} color={colors.tealDark} />
        <View style={styles.words}>
          <Text style={styles.title}>{title}</Text>
          <Text style={styles.text}>Consultar documento vigente</Text>
        </View>
        <Icon name="open-outline" size={19} color={colors.muted} />
      </Card>
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  page: { gap: 10 },
  row: { flexDirection: 'row', gap: 12, padding: 14 },
  document: { alignItems: 'center' },
  words: { flex: 1, minWidth: 0, gap: 3 },
  title: { ...texts.strong, color: c.text },
  text: { ...texts.note, lineHeight: 18, color: c.muted },
  section: { ...texts.eyebrow, marginTop: 8, color: c.muted },
  message: { ...texts.label, color: c.danger },
}));
