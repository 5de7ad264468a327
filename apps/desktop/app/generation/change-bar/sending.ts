// What the floating and the docked bar have in common: their field, its keys, and how a request leaves it.
import { type KeyboardEvent, type RefObject, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { guardAiCall } from '../../core/ai/ai-gate.ts';
import { useUnsentText } from '../../core/form/unsent-text.ts';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { isPrivateAi, privateAiAvailable } from '../../core/private-mode/private-ai.ts';
import { useStore } from '../../core/store.ts';
import { returnKeyboard } from '../../editor/view/keyboard-return.ts';
import { returnedRequest } from '../page-edit/edit-run.ts';
import { type TypedPhrases, useTypedPhrases } from './typed-phrases.tsx';

/** Between the press and the moment in which the request leaves: the person sees it go. */
export const SEND_BEAT_MS = 280;
export const PAGE_EDIT_CALL = 'chat.page-edit-inline';
const LONGEST_PROMPT = 4000;
const FULL_TURN = 2 * Math.PI;

/** Sparks fly off a request that leaves. */
export const BURST = Array.from({ length: 8 }, (_, k) => {
  const angle = (k / 8) * FULL_TURN + 0.3;
  const far = k % 2 === 0 ? 18 : 26;
  return { x: Math.cos(angle) * far, y: Math.sin(angle) * far };
});

/** What was proposed on a page and then not sent, as long as the window lives: it isn't proposed there again. */
export const ignoredThisSession = new Map<string, Set<string>>();

export const reducedMotion = prefersReducedMotion;

/** The call by which a selected part of the page is changed. */
export function selectionEditCallId(): string {
  return privateAiAvailable() && isPrivateAi() ? PAGE_EDIT_CALL : 'chat.element-edit';
}

/** Under this name the tab keeps what is typed about a page. */
export function barField(filePath: string): string {
  return `page ${filePath}`;
}

/** Empty when there is nothing to send. */
export function promptToSend(value: string): string {
  return value.trim().slice(0, LONGEST_PROMPT);
}

/** A phrase that ends in "…" goes on with the person's own words. */
export function acceptedAsk(phrase: string): string {
  return phrase.endsWith('…') ? `${phrase.slice(0, -1).trimEnd()} ` : phrase;
}

export interface BarFieldOptions {
  filePath: string;
  phrases: readonly string[];
  callId(): string;
  /** Where the request goes. */
  submit(prompt: string): void;
  /** The request leaves without a beat. */
  isDirect?: boolean;
  onTyped?(): void;
  onTabAsk?(phrase: string): void;
  /** The person turns away from the empty field. */
  onLeave?(): void;
  onSent?(): void;
}

export interface BarField {
  input: RefObject<HTMLInputElement | null>;
  value: string;
  setValue(value: string): void;
  isFocused: boolean;
  setFocused(isFocused: boolean): void;
  typed: TypedPhrases;
  isSending: boolean;
  /** How often a request has left. */
  burst: number;
  send(): void;
  onKeyDown(event: KeyboardEvent<HTMLInputElement>): void;
}

export function useBarField(options: BarFieldOptions): BarField {
  const { filePath, onLeave } = options;
  const input = useRef<HTMLInputElement>(null);
  // Neither a look at the preview nor a reload costs it.
  const [value, setValue] = useUnsentText(barField(filePath));
  const [isFocused, setFocused] = useState(false);
  const [isSending, setSending] = useState(false);
  const [burst, setBurst] = useState(0);
  const ignored = ignoredThisSession.get(filePath);
  const phrases = options.phrases.filter((phrase) => !ignored?.has(phrase));
  const isStill = reducedMotion();
  const typing = useTypedPhrases(phrases, isFocused && !value && !isStill);
  const typed = isStill ? { shown: phrases[0] ?? '', current: phrases[0] ?? '' } : typing;
  const taken = useRef('');
  const latest = useRef(options);
  latest.current = options;
  /** The request that is on its way out. */
  const leaving = useRef<{ prompt: string; timer: ReturnType<typeof setTimeout> } | null>(null);

  const returned = useStore(returnedRequest);
  useEffect(() => {
    if (returned?.pagePath !== filePath) return;
    returnedRequest.set(null);
    // What has been typed since then stays, behind it.
    setValue((now) => (now.includes(returned.prompt) ? now : [returned.prompt, now].filter(Boolean).join(' ')));
  }, [returned, filePath, setValue]);
  useEffect(
    () => () => {
      // Another page is coming: the request was never meant for that one.
      if (!leaving.current) return;
      clearTimeout(leaving.current.timer);
      returnedRequest.set({ pagePath: filePath, prompt: leaving.current.prompt });
      leaving.current = null;
    },
    [filePath],
  );

  const send = () => {
    if (leaving.current) return;
    const prompt = promptToSend(value);
    if (!prompt) return input.current?.focus();
    if (guardAiCall(latest.current.callId(), send)) return;
    latest.current.onTyped?.();
    taken.current = '';
    const handOver = () => {
      const { submit, onSent } = latest.current;
      // What was typed since then is the beginning of the next request. Drawn at once: the next letter would bring back what has left.
      flushSync(() => setValue((now) => (now.startsWith(value) ? now.slice(value.length).trimStart() : now)));
      submit(prompt);
      onSent?.();
    };
    if (latest.current.isDirect || reducedMotion()) return handOver();
    setSending(true);
    setBurst((count) => count + 1);
    const timer = setTimeout(() => {
      leaving.current = null;
      setSending(false);
      handOver();
    }, SEND_BEAT_MS);
    leaving.current = { prompt, timer };
  };

  const onKeyDown = (event: KeyboardEvent<HTMLInputElement>) => {
    event.stopPropagation();
    if (event.nativeEvent.isComposing) return;
    if (event.key === 'Enter') {
      event.preventDefault();
      send();
    } else if (event.key === 'Escape') {
      event.preventDefault();
      if (value) {
        if (taken.current) ignore(filePath, taken.current);
        taken.current = '';
        return setValue('');
      }
      event.currentTarget.blur();
      onLeave?.();
      returnKeyboard();
    } else if (event.key === 'Tab' && !event.shiftKey && !value && typed.shown && typed.current) {
      event.preventDefault();
      taken.current = typed.current;
      options.onTabAsk?.(typed.current);
      setValue(acceptedAsk(typed.current));
    }
  };
  return { input, value, setValue, isFocused, setFocused, typed, isSending, burst, send, onKeyDown };
}

function ignore(filePath: string, phrase: string): void {
  const ignored = ignoredThisSession.get(filePath) ?? new Set();
  ignoredThisSession.set(filePath, ignored.add(phrase));
}
