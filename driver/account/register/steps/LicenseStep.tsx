/*
 * Shows the licence step: grade, expiry date and the photos of both sides. The values live in the
 * form state that comes in as props, and this component only remembers which picker is open. A
 * choice is written to the form first and then closes its picker.
 */
import { useState } from 'react';

import { gradeLabel } from '@/domain/driverApplication';

import { displayDate } from '../dates';
import { Intro, SelectField } from '../fields';
import { KeltoDateCalendar } from '../KeltoDateCalendar';
import { LicenseGradeDialog } from '../LicenseGradeDialog';
import { PhotoCard, PhotoGrid } from '../PhotoCard';
import type { ApplicationFormState } from '../useApplicationForm';

export function LicenseStep({ form, choose, photo }: ApplicationFormState) {
  // One value for both pickers, so they can't be open together. Null means that neither is.
  const [picker, setPicker] = useState<'grade' | 'expiry' | null>(null);
  const close = () => setPicker(null);
  // Pickers are mounted only while open, so each opening starts from the form's current value. The
  // photo cards get their props from `photo`, by the kind of document, and `stepProblem` requires
  // both of them.
  return (
    <>
      <Intro
        icon="document-text-outline"
        title="Licencia de conducir"
        text="La licencia debe estar vigente al momento de aprobar tu postulación."
      />
      <SelectField
        icon="ribbon-outline"
        label="Grado de licencia *"
        placeholder="Seleccionar grado"
        value={gradeLabel(form.licenseType)}
        onPress={() => setPicker('grade')}
      />
      <SelectField
        icon="calendar-outline"
        label="Vencimiento de licencia *"
        placeholder="Elegir en el calendario"
        value={displayDate(form.licenseExpiresAt)}
        onPress={() => setPicker('expiry')}
      />
      <PhotoGrid>
        <PhotoCard compact title="Frontal" {...photo('LICENSE_FRONT')} />
        <PhotoCard compact title="Posterior" {...photo('LICENSE_BACK')} />
      </PhotoGrid>

      {picker === 'grade' && (
        <LicenseGradeDialog
          selected={form.licenseType}
          onClose={close}
          onSelect={(licenseType) => {
            // Passes just the changed field to the form.
            choose({ licenseType });
            close();
          }}
        />
      )}
      {picker === 'expiry' && (
        <KeltoDateCalendar
          title="Vencimiento de licencia"
          kind="licenseExpiresAt"
          value={form.licenseExpiresAt}
          onClose={close}
          onSelect={(licenseExpiresAt) => {
            choose({ licenseExpiresAt });
            close();
          }}
        />
      )}
    </>
  );
}
