/*
 * Turns what is known of the phone into the first-run steps still open, in a fixed order, by
 * filtering out the false entries.
 */
import type { FirstRunFacts } from './setup-here.ts';

export type PhoneRunStep = 'notify' | 'photos' | 'friends' | 'first-ask';

/** What there is to answer on this phone. */
export function stepsFor({
  push,
  pushPermission,
  photos,
  photosAccess,
  friends,
  answered,
}: FirstRunFacts): PhoneRunStep[] {
  const canSee = photosAccess === 'authorized' || photosAccess === 'limited';
  // With photosAccess 'denied', both 'photos' and 'first-ask' drop out.
  return [
    push && pushPermission === 'default' && 'notify',
    photos && photosAccess === 'notDetermined' && 'photos',
    friends && 'friends',
    !answered && photos && (canSee || photosAccess === 'notDetermined') && 'first-ask',
  ].filter((step) => step !== false) as PhoneRunStep[];
}
