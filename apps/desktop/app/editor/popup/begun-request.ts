// A press beside the card over the page closes it, also in the middle of a request to Vyr: what was written is there again with the
// next card for the same element, until it is sent.
import { useEffect, useRef, useState } from 'react';
import type { ContextMenuContext } from '#shared/frame/element-selection.ts';
import { keepUnsentText, unsentText } from '../../core/form/unsent-text.ts';
import { useIsShown } from '../../core/service/use-is-shown.ts';
import { thisOpening } from '../frame/page-opening.ts';

export interface BegunRequest {
  prompt: string;
  setPrompt(prompt: string): void;
  /** What a suggestion begins for the person is none of their words. */
  offer(prompt: string): void;
  /** It is on its way. Answers whether the card is still there. */
  sent(): boolean;
}

/** Under this name the tab keeps what is written about an element; without a selector, about several. */
export function requestName(filePath: string, cssSelector: string): string {
  return `element ${filePath} ${cssSelector}`;
}

export function useBegunRequest(context: ContextMenuContext): BegunRequest {
  const [name] = useState(() => requestName(thisOpening().filePath, context.multi ? '' : context.cssSelector));
  const [prompt, setPrompt] = useState(() => unsentText(name));
  const offered = useRef('');
  const isShown = useIsShown();
  useEffect(() => {
    keepUnsentText(name, prompt === offered.current ? '' : prompt.trim() && prompt);
  }, [name, prompt]);
  return {
    prompt,
    setPrompt,
    offer(text) {
      offered.current = text;
      setPrompt(text);
    },
    sent() {
      keepUnsentText(name, '');
      return isShown();
    },
  };
}
