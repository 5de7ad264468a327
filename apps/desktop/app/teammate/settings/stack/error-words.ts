// The one place that puts a failed call of the settings into words.
import { branding } from '../../../core/account/branding.ts';
import type { Translate } from '../../../core/words/translate.ts';
import { failure } from '../teams/failure.ts';

/**
 * Turns whatever was thrown into one translated sentence, and the order of the checks decides
 * which. Being offline comes first, then a few codes, then status 429, then the other codes, then
 * 403 and 404, and last a general sentence. An error that failure() can't read has status 0 and no
 * code, so it ends at the general one.
 */
export function errorWords(t: Translate, error: unknown): string {
  if (typeof navigator !== 'undefined' && navigator.onLine === false)
    return t('teammateStandalone.err.offline');
  const { status, error: code } = failure(error);
  switch (code) {
    case 'SignedRevokeRequired':
      return t('teammate.mydev.removeFromComputer');
    case 'NameNotAvailable':
      return t('teammateStandalone.err.nameTaken');
    case 'InvalidName':
      return t('teammateStandalone.err.name');
    case 'RateLimited':
      return t('teammateStandalone.err.slowDown');
  }
  // Stands between the two switches on purpose of order: a 429 with "NameNotAvailable" still says
  // that the name is taken, while a 429 with "TooLarge" asks to slow down.
  if (status === 429) return t('teammateStandalone.err.slowDown');
  switch (code) {
    case 'SoleOwner':
      return t('teammateStandalone.leave.soleOwner');
    case 'UsedInLumivex':
      return t('teammateStandalone.err.usedInLumivex', { suite: branding().name });
    case 'ConfirmMismatch':
      return t('teammateStandalone.err.confirm');
    case 'InvalidType':
      return t('teammateStandalone.you.photoType');
    case 'DomainRestricted':
      return t('teammateStandalone.join.domain');
    case 'TooLarge':
      return t('teammateStandalone.you.photoSize');
  }
  if (status === 403) return t('teammateStandalone.err.notAllowed');
  if (status === 404) return t('teammateStandalone.err.gone');
  return t('teammateStandalone.err.generic');
}
