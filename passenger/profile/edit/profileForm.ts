import type { ClientProfile } from '@/domain/passengers';

export type ProfileForm = Omit<ClientProfile, 'avatarUrl'>;

/** Fills the form from a profile. The service may send the birth date with a time. */
export const formOf = (profile: Partial<ClientProfile>): ProfileForm => ({
  name: profile.name ?? '',
  documentId: profile.documentId ?? '',
  birthDate: (profile.birthDate ?? '').slice(0, 10),
  email: profile.email ?? '',
  phone: profile.phone ?? '',
  emergencyPhone: profile.emergencyPhone ?? '',
  city: profile.city || 'Maturín',
  address: profile.address ?? '',
});

export const cleanPhone = (text: string) => text.trim().replace(/[\s().-]/g, '');
const validPhone = (text: string) => /^\+?\d{7,15}$/.test(text);

/**
 * The title and text for the first problem in the form. A phone number that wasn't changed isn't
 * checked.
 */
export function problemOf(form: ProfileForm, loaded: ProfileForm): [string, string] | null {
  if (form.name.trim().length < 2) return ['Revisa tu nombre', 'Escribe al menos dos caracteres.'];
  if (!/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(form.email.trim())) {
    return ['Correo inválido', 'Escribe un correo electrónico válido.'];
  }
  if (form.phone !== loaded.phone && !validPhone(cleanPhone(form.phone))) {
    return ['Teléfono inválido', 'Escribe un número válido.'];
  }
  if (form.birthDate && !/^\d{4}-\d{2}-\d{2}$/.test(form.birthDate)) {
    return ['Fecha inválida', 'Usa el formato AAAA-MM-DD.'];
  }
  return null;
}

export const bodyOf = (form: ProfileForm, loaded: ProfileForm): ProfileForm => ({
  name: form.name.trim(),
  documentId: form.documentId.trim(),
  birthDate: form.birthDate && `${form.birthDate}T00:00:00.000Z`,
  email: form.email.trim().toLowerCase(),
  phone: form.phone === loaded.phone ? form.phone.trim() : cleanPhone(form.phone),
  emergencyPhone: form.emergencyPhone.trim(),
  city: form.city.trim(),
  address: form.address.trim(),
});
