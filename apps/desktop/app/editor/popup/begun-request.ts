// A press beside the card over the page closes it, also in the middle of a request to Vyr: what was written is there again with the
// next card for the same element.
import { useEffect, useRef, useState } from 'react';
import type { ContextMenuContext } from '#shared/frame/element-selection.ts';
import { signOutBeganAt } from '../../core/session/session.ts';
import { thisOpening } from '../frame/page-opening.ts';

/** By the page and the element. */
const begun = new Map<string, string>();
// Whoever comes after the person reads nothing of theirs.
signOutBeganAt.subscribe(() => begun.clear());

export interface BegunRequest {
  prompt: string;
  setPrompt(prompt: string): void;
  /** What a suggestion begins for the person is none of their words. */
  offer(prompt: string): void;
  /** It is on its way. Answers whether the card is still there. */
  sent(): boolean;
}

export function useBegunRequest(context: ContextMenuContext): BegunRequest {
  const [key] = useState(() => `${thisOpening().filePath} ${context.multi ? '' : context.cssSelector}`);
  const [prompt, setPrompt] = useState(() => begun.get(key) ?? '');
  const now = useRef({ prompt, offered: '', isSent: false, isHere: true });
  now.current.prompt = prompt;
  useEffect(() => {
    const card = now.current;
    card.isHere = true;
    return () => {
      card.isHere = false;
      if (card.isSent || !card.prompt.trim() || card.prompt === card.offered) begun.delete(key);
      else begun.set(key, card.prompt);
    };
  }, [key]);
  return {
    prompt,
    setPrompt,
    offer(offered) {
      now.current.offered = offered;
      setPrompt(offered);
    },
    sent() {
      now.current.isSent = true;
      if (!now.current.isHere) begun.delete(key);
      return now.current.isHere;
    },
  };
}
