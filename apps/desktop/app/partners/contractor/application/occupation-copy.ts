// What the field for the occupation is called: a business describes itself instead.
import type { ApplicantType } from '#shared/service/partners/applications.ts';
import type { Translate } from '../../../core/words/translate.ts';

export function occupationCopy(type: ApplicantType, t: Translate): { label: string; hint: string } {
  return type === 'ORGANIZATION'
    ? { label: t('contractor.form.businessDescription'), hint: t('contractor.form.businessDescriptionHint') }
    : { label: t('contractor.form.occupation'), hint: t('contractor.form.occupationHint') };
}
