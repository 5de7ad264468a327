// Which keys turn the slides of a presented deck.

import { NOT_TYPED } from '../../core/phone/typing.ts';

export type DeckAction = 'next' | 'prev' | 'first' | 'last';

const ACTIONS: Readonly<Record<string, DeckAction>> = {
  ArrowRight: 'next',
  ArrowDown: 'next',
  PageDown: 'next',
  ' ': 'next',
  Spacebar: 'next',
  ArrowLeft: 'prev',
  ArrowUp: 'prev',
  PageUp: 'prev',
  Home: 'first',
  End: 'last',
};

/** `mod`: a modifier key other than Shift is held. */
export function deckKeyAction(
  key: string,
  { mod, shift }: { mod?: boolean; shift?: boolean },
): DeckAction | null {
  if (mod || !Object.hasOwn(ACTIONS, key)) return null;
  return shift && (key === ' ' || key === 'Spacebar') ? 'prev' : ACTIONS[key]!;
}

/** Would a key that is pressed here be typed? */
export function isTypingTarget(target: EventTarget | null): boolean {
  if (!(target instanceof Element)) return false;
  if ((target as HTMLElement).isContentEditable || /^(?:textarea|select)$/.test(target.localName)) return true;
  return target.localName === 'input' && !NOT_TYPED.has((target.getAttribute('type') ?? 'text').toLowerCase());
}
