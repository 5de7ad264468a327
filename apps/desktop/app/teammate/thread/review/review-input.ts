// The keys and swipes that answer a card. Right is always yes and left is always no, in every language.

export type ReviewAction = 'yes' | 'no' | 'back' | 'see-all' | 'play';
export type SwipeOutcome = 'spring' | 'yes' | 'no';

/** A card younger than this takes no key: it was meant for the one before. */
export const KEY_GUARD_MS = 250;
/** A card younger than this takes no swipe that would send it. */
export const SWIPE_SEND_GUARD_MS = 400;
/** A confirmation younger than this takes no press. */
export const CONFIRM_GUARD_MS = 400;
/** How long a swiped yes can be taken back. */
export const SWIPE_UNDO_MS = 4000;
/** A swipe counts when it goes so far across the card. */
export const SWIPE_COMMIT_SHARE = 0.35;
/** A swipe counts, too, when it is so fast, in pixels a millisecond. */
export const SWIPE_COMMIT_SPEED = 0.5;
/** A fast one shorter than this was only a trembling finger. */
const SHORT_PX = 12;

const KEYS: Readonly<Record<string, ReviewAction>> = {
  ArrowRight: 'yes',
  y: 'yes',
  Y: 'yes',
  ArrowLeft: 'no',
  n: 'no',
  N: 'no',
  Backspace: 'back',
  l: 'see-all',
  L: 'see-all',
  ' ': 'play',
};

type Key = Pick<KeyboardEvent, 'key' | 'altKey' | 'ctrlKey' | 'metaKey' | 'repeat'>;

export function reviewKey({ key, altKey, ctrlKey, metaKey, repeat }: Key): ReviewAction | null {
  if (altKey || ctrlKey || metaKey || repeat) return null;
  return Object.hasOwn(KEYS, key) ? KEYS[key]! : null;
}

export interface Swipe {
  dx: number;
  /** In pixels a millisecond, to the right. */
  vx: number;
  width: number;
  /** For how long the card has been there. */
  age: number;
}

export function swipeOutcome({ dx, vx, width, age }: Swipe): SwipeOutcome {
  const travel = Math.abs(dx);
  const isFar = travel >= Math.max(1, width) * SWIPE_COMMIT_SHARE;
  const isFast = vx * Math.sign(dx) >= SWIPE_COMMIT_SPEED && travel > SHORT_PX;
  if (!isFar && !isFast) return 'spring';
  if (dx < 0) return 'no';
  return age < SWIPE_SEND_GUARD_MS ? 'spring' : 'yes';
}

/** A key that is held down presses a button once. */
export function noRepeat(event: { key: string; repeat: boolean; preventDefault(): void }): void {
  if (event.repeat && (event.key === 'Enter' || event.key === ' ')) event.preventDefault();
}
