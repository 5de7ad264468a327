// An application as it stands in the form, and as it is sent. What wasn't touched yet is as the service keeps it.
import type {
  AmbassadorApplication,
  AmbassadorApplicationRequest,
  AudienceSizeBand,
} from '#shared/service/partners/ambassadors.ts';
import type { Translate } from '../../core/words/translate.ts';
import { type Signing, UNSIGNED } from '../form/sign-section.tsx';
import { SOCIALS } from './socials.ts';

export interface ApplicationDraft extends Signing {
  plan: string;
  country: string;
  audienceSizeBand: AudienceSizeBand | '';
  otherLinks: string;
  socialHandles: Readonly<Record<string, string>>;
}

/** Each application is signed anew. */
export function draftOf(
  existing: AmbassadorApplication | null,
  typed: Partial<ApplicationDraft>,
): ApplicationDraft {
  return {
    plan: existing?.plan ?? '',
    country: existing?.country ?? '',
    audienceSizeBand: existing?.audienceSizeBand ?? '',
    otherLinks: existing?.otherLinks ?? '',
    socialHandles: existing?.socialHandles ?? {},
    ...UNSIGNED,
    ...typed,
  };
}

export function applicationRequest(
  draft: ApplicationDraft,
  { applicationId, signatureImage }: Pick<AmbassadorApplicationRequest, 'applicationId' | 'signatureImage'>,
): AmbassadorApplicationRequest {
  const { audienceSizeBand } = draft;
  const otherLinks = draft.otherLinks.trim();
  const handles = SOCIALS.map(({ key }) => [key, draft.socialHandles[key]?.trim()]);
  return {
    plan: draft.plan.trim(),
    country: draft.country.trim(),
    ...(audienceSizeBand && { audienceSizeBand }),
    ...(otherLinks && { otherLinks }),
    socialHandles: Object.fromEntries(handles.filter(([, handle]) => handle)),
    agreedToTerms: draft.agreedToTerms,
    declarationAgreed: draft.declarationAgreed,
    signatureName: draft.signatureName.trim(),
    ...(signatureImage && { signatureImage }),
    ...(applicationId && { applicationId }),
  };
}

/** What the form still lacks, in its order. */
export function missingLabels(draft: ApplicationDraft, t: Translate): string[] {
  const entries: [isThere: boolean | string, label: string][] = [
    [draft.plan.trim(), t('ambassador.form.plan')],
    [draft.country, t('ambassador.form.country')],
    [draft.agreedToTerms, t('ambassador.form.agreeTermsShort')],
    [draft.declarationAgreed, t('ambassador.form.declarationShort')],
    [draft.signatureName.trim(), t('ambassador.form.signatureShort')],
  ];
  return entries.flatMap(([isThere, label]) => (isThere ? [] : [label]));
}
