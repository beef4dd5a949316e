import { useState } from 'react';
import { Text, View } from 'react-native';

import type { BiometricState } from '@/core/session/biometrics';
import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { useKeltoDriverTheme } from '@/core/theme/KeltoDriverThemeProvider';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { ThemeChoice } from '@/core/ui/ThemeChoice';
import type { SessionUser } from '@/domain/session';
import { type DriverProfile, driverAccount, unitsOf } from '@/driver/home/driverProfile';
import { Figures } from '@/driver/home/kit/Figures';
import { ScreenReveal } from '@/driver/home/kit/ScreenReveal';
import { SectionHead } from '@/driver/home/kit/SectionHead';

import { AccountExits } from './AccountExits';
import DriverSchedulePreview from './DriverSchedulePreview';
import { EditDriverProfileModal } from './EditDriverProfileModal';
import { ProfileHero } from './ProfileHero';
import { ProfileDataTile, ProfileQuickTile, ProfileRow } from './ProfileTiles';
import { useProfilePhoto } from './useProfilePhoto';

interface Props {
  driver: DriverProfile | null;
  user: SessionUser | null;
  /** The unit is at work or paused. */
  active: boolean;
  biometrics: Pick<BiometricState, 'enabled' | 'label'>;
  onBalance: () => void;
  onSecurity: () => void;
  onReputation: () => void;
  onSupport: () => void;
  /** Loads the driver's record again. */
  onUpdated: () => Promise<unknown>;
  onSharedAvatarUpdated: (address: string | null) => Promise<unknown>;
  onLogout: () => Promise<unknown>;
}

/** "Perfil": the driver, and everything that belongs to the account. */
export function ProfileView({ driver, user, active, biometrics, ...actions }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { mode, setMode } = useKeltoDriverTheme();
  const [isFormOpen, setIsFormOpen] = useState(false);
  const { onUpdated, onSharedAvatarUpdated } = actions;
  const photo = useProfilePhoto({ driver, active, onUpdated, onSharedAvatarUpdated });
  const account = driverAccount(driver, user);
  const units = unitsOf(driver);
  const approved = driver?.approved === true;
  const unitWord = units.length === 1 ? 'unidad' : 'unidades';
  // Without the record's data, saving the form would delete it.
  const openForm = driver ? () => setIsFormOpen(true) : undefined;

  return (
    <View style={styles.view}>
      <ScreenReveal>
        <ProfileHero
          name={account.name}
          approved={approved}
          photo={photo}
          completion={completionOf([
            photo.address,
            account.name,
            account.email,
            account.phone,
            driver?.documentId,
            driver?.city,
            units.length > 0,
          ])}
          onEdit={openForm}
        />
      </ScreenReveal>
      <ScreenReveal delay={45}>
        <Card>
          <Figures
            figures={[
              { value: String(units.length), label: 'Unidades' },
              { value: approved ? 'Sí' : 'No', label: 'Verificado' },
              {
                value: active ? 'En línea' : 'Fuera',
                label: 'Jornada',
                tone: active ? colors.green : colors.muted,
              },
            ]}
          />
        </Card>
      </ScreenReveal>
      <ScreenReveal delay={65} style={styles.view}>
        <ThemeChoice mode={mode} setMode={setMode} />
        <DriverSchedulePreview />
      </ScreenReveal>
      <ScreenReveal delay={80} style={styles.group}>
        <SectionHead
          eyebrow="DATOS CLAVE"
          title="Tu cuenta"
          side={
            openForm && (
              <Press onPress={openForm} style={styles.link}>
                <Text style={styles.linkText}>Editar datos</Text>
              </Press>
            )
          }
        />
        <View style={styles.tiles}>
          <ProfileDataTile
            icon="call-outline"
            label="CONTACTO"
            value={account.phone || 'Sin teléfono'}
            // Lets a long address break before a dot or the "@" instead of within a word.
            secondary={account.email?.replaceAll(/[.@_-]/g, '\u200B$&') || 'Sin correo'}
          />
          <ProfileDataTile
            icon="location-outline"
            label="UBICACIÓN"
            value={driver?.city || 'Sin ciudad'}
            secondary={driver?.address || 'Sin dirección'}
          />
          <ProfileDataTile
            icon="card-outline"
            label="DOCUMENTO"
            value={driver?.documentId || 'Sin registrar'}
            secondary={approved ? 'Verificación aprobada' : 'En revisión'}
          />
          <ProfileDataTile
            icon="car-sport-outline"
            label="OPERACIÓN"
            value={`${units.length} ${unitWord}`}
            secondary={
              units.some(({ route }) => route) ? 'Red Kelto habilitada' : 'Red Kelto pendiente'
            }
          />
        </View>
        {!!driver?.emergencyPhone && (
          <View accessible style={styles.emergency}>
            <Icon name="medical-outline" size={17} color={colors.danger} />
            <Text style={styles.note}>Emergencia</Text>
            <Text style={styles.strong}>{driver.emergencyPhone}</Text>
          </View>
        )}
      </ScreenReveal>
      <ScreenReveal delay={120} style={styles.group}>
        <SectionHead eyebrow="ACCESOS" title="Tu cuenta Kelto" />
        <View style={styles.tiles}>
          <ProfileQuickTile
            accent="lime"
            icon="star-outline"
            title="Reputación"
            caption="Nivel y logros"
            onPress={actions.onReputation}
          />
          <ProfileQuickTile
            icon="wallet-outline"
            title="Ganancias"
            caption="Ganancias y pagos"
            onPress={actions.onBalance}
          />
          <ProfileQuickTile
            icon="lock-closed-outline"
            title="Seguridad"
            caption={biometrics.enabled ? `${biometrics.label} activo` : 'Acceso y biometría'}
            onPress={actions.onSecurity}
          />
          <ProfileQuickTile
            icon="chatbubble-ellipses-outline"
            title="Soporte"
            caption="Ayuda desde la app"
            onPress={actions.onSupport}
          />
        </View>
      </ScreenReveal>
      <ScreenReveal delay={155}>
        <ProfileRow
          icon="camera-outline"
          title={photo.address ? 'Actualizar foto de perfil' : 'Agregar foto de perfil'}
          caption="La misma foto para Pasajero y Conductor"
          disabled={photo.busy}
          onPress={photo.openMenu}
        />
      </ScreenReveal>
      <AccountExits active={active} biometrics={biometrics} onLogout={actions.onLogout} />
      <EditDriverProfileModal
        open={isFormOpen}
        driver={driver}
        user={account}
        onClose={() => setIsFormOpen(false)}
        onSaved={() => {
          setIsFormOpen(false);
          return onUpdated();
        }}
      />
    </View>
  );
}

const completionOf = (items: unknown[]) =>
  Math.round((items.filter(Boolean).length / items.length) * 100);

const sheet = createThemedStyleSheet((c) => ({
  view: { gap: 12 },
  group: { gap: 10 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  link: { minHeight: 44, justifyContent: 'center', paddingHorizontal: 4 },
  linkText: { ...texts.label, color: c.blue },
  emergency: { flexDirection: 'row', alignItems: 'center', gap: 8, paddingHorizontal: 4 },
  note: { ...texts.body, color: c.muted },
  strong: { ...texts.strong, color: c.text },
}));
