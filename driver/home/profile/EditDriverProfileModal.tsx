/*
 * Lets a driver edit personal and contact data in a sheet and sends the whole form at once.
 * ProfileForm holds what is typed and hands it to save, which sends it and can compare it with the
 * stored records through isSaved. After success the passenger's copy of the profile is marked as
 * outdated and the owner is told through onSaved; a failure ends in an alert. Closing the sheet is
 * left to the owner.
 */
import { useForm } from 'react-hook-form';

import { read } from '@/core/api/read';
import { settled } from '@/core/api/settled';
import { tell } from '@/core/api/tell';
import { passengerKeys } from '@/core/data/keys';
import { passengerQueries } from '@/core/data/queryClient';
import { messageOf, useAction } from '@/core/tools/useAction';
import { Button } from '@/core/ui/Button';
import { showKeltoAlert } from '@/core/ui/dialogs';
import { Sheet } from '@/core/ui/Sheet';
import { haptics } from '@/device/haptics';
import type { SessionUser } from '@/domain/session';
import type { DriverProfile } from '@/driver/home/driverProfile';
import { FormField } from '@/driver/home/kit/FormField';

/** All fields are sent as they were typed, since the service checks them. */
export interface DriverProfileUpdate {
  name: string;
  email: string;
  phone: string;
  emergencyPhone: string;
  city: string;
  address: string;
  /**
   * Sent like the rest, but left out of the comparison in isSaved, because a verified document may
   * rightly differ from what was sent.
   */
  documentId: string;
}

/**
 * Allows for what the service changes: it trims each text, writes the e-mail address in lower case,
 * and keeps a verified document.
 */
async function isSaved({ documentId: _documentId, ...update }: DriverProfileUpdate) {
  // The name, e-mail address and phone are compared with the account, the other fields with the
  // driver's record, so both are read, at the same time.
  const [driver, user] = await Promise.all([
    read<DriverProfile>('/driver/me'),
    read<SessionUser>('/auth/me'),
  ]);
  const { name, email, phone } = user;
  // The account's three fields come last, so they win over fields of the same name in the driver's
  // record.
  const saved: Record<string, unknown> = { ...driver, name, email, phone };
  const wanted = { ...update, email: update.email.toLowerCase() };
  // A missing value counts as an empty text: an emergency phone typed as a single space is trimmed
  // to '' and matches a record without one. One field that differs is enough for false.
  return Object.entries(wanted).every(([field, text]) => (saved[field] ?? '') === text.trim());
}

interface Props {
  open: boolean;
  driver: DriverProfile | null;
  user: Pick<SessionUser, 'name' | 'email' | 'phone'>;
  onClose: () => void;
  /**
   * Awaited as part of saving, so the action isn't over until the owner has finished its own
   * update.
   */
  onSaved: () => Promise<unknown>;
}

/** The driver's personal and contact data. */
export function EditDriverProfileModal({ open, driver, user, onClose, onSaved }: Props) {
  const { busy, run } = useAction();
  const { name = '', email = '', phone = '' } = user;

  const save = (update: DriverProfileUpdate) =>
    run(async () => {
      // Failures are caught inside the action and shown in an alert, so run doesn't see them, and
      // its error isn't needed here.
      try {
        // The check gives true if the stored data match and undefined if they don't, never false.
        // If one of its reads fails, it rejects instead.
        await settled<unknown>(tell('/driver/profile', update, { method: 'PUT' }), async () =>
          (await isSaved(update)) ? true : undefined,
        );
        haptics.success();
        // The passenger's side keeps its data in a separate query client, which this save doesn't
        // otherwise touch. It isn't awaited, so a slow refresh there doesn't hold up the driver.
        void passengerQueries.invalidateQueries({ queryKey: passengerKeys.profile });
        await onSaved();
      } catch (failure) {
        await showKeltoAlert({
          title: 'No pudimos guardar el perfil',
          message: messageOf(failure),
          tone: 'danger',
        });
      }
    });

  // The parts of the form's key are joined by line breaks to keep them apart: otherwise 'ab' and
  // 'c' would make the same key as 'a' and 'bc', and the form would keep its old values.
  return (
    <Sheet
      open={open}
      eyebrow="DATOS DEL CONDUCTOR"
      title="Editar perfil"
      busy={busy}
      onClose={onClose}
    >
      <ProfileForm
        // A newer record replaces what was typed over an older one.
        key={[driver?.updatedAt, name, email, phone].join('\n')}
        data={{
          name,
          email,
          phone,
          emergencyPhone: driver?.emergencyPhone ?? '',
          city: driver?.city ?? '',
          address: driver?.address ?? '',
          documentId: driver?.documentId ?? '',
        }}
        isVerified={driver?.approved === true}
        busy={busy}
        onSave={save}
      />
    </Sheet>
  );
}

interface FormProps {
  /**
   * Only the starting values: what is typed stays in the form until it is saved.
   */
  data: DriverProfileUpdate;
  /** The document has been verified, and can't be changed. */
  isVerified: boolean;
  busy: boolean;
  onSave: (data: DriverProfileUpdate) => unknown;
}

function ProfileForm({ data, isVerified, busy, onSave }: FormProps) {
  // The default values are taken when the form is mounted. Newer data reach the fields only
  // because the changed key mounts a new form.
  const form = useForm({ defaultValues: data });
  // A verified document is only closed to typing. Its value stays in the form and is sent with the
  // others.
  return (
    <>
      <FormField form={form} name="name" label="Nombre completo" autoComplete="name" />
      <FormField
        form={form}
        name="email"
        label="Correo electrónico"
        keyboardType="email-address"
        autoCapitalize="none"
        autoComplete="email"
      />
      <FormField form={form} name="phone" label="Teléfono principal" keyboardType="phone-pad" />
      <FormField
        form={form}
        name="emergencyPhone"
        label="Teléfono de emergencia"
        keyboardType="phone-pad"
        placeholder="Opcional"
      />
      <FormField form={form} name="city" label="Ciudad" placeholder="Ej. Maturín" />
      <FormField
        form={form}
        name="address"
        label="Dirección de referencia"
        placeholder="Sector, avenida o punto de referencia"
        multiline
        numberOfLines={3}
      />
      <FormField
        form={form}
        name="documentId"
        label="Documento"
        editable={!isVerified}
        note={
          isVerified
            ? 'El documento está verificado. Para cambiarlo, contacta a administración.'
            : 'Se verificará antes de aprobar tu cuenta.'
        }
      />
      <Button
        large
        icon="checkmark-circle"
        label="Guardar cambios"
        loading={busy}
        disabledOpacity={0.6}
        onPress={form.handleSubmit(onSave)}
      />
    </>
  );
}
