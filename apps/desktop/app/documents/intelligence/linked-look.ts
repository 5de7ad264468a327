// Whether the page marks its linked values, and how many there are. It is one of the ways in which a person likes to write.
import { useCallback, useEffect, useState } from 'react';
import { useDocTypingPref } from '../../editor/writing/typing-prefs.ts';
import { followPage, linkedGroups } from './linked-groups.ts';
import { claimLinkedLookNotice } from './linked-look-notice.ts';

export interface LinkedLook {
  count: number;
  on: boolean;
  /** For a moment after the marks were switched off. */
  hiddenNotice: boolean;
  toggle(): void;
  show(): void;
  dismiss(): void;
}

export const HIDDEN_NOTICE_MS = 6000;
const SECOND_COUNT_MS = 1200;

/** `set` writes the preference, and sends it to the page. */
export function useLinkedLook(
  filePath: string,
  readPage: () => Document | null,
  set: (isOn: boolean) => void,
  isShown = true,
): LinkedLook {
  const on = useDocTypingPref('linkedLook');
  const [count, setCount] = useState(0);
  const [wasOn, setWasOn] = useState(on);
  const [hiddenNotice, setHiddenNotice] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another page is counted anew.
  useEffect(() => {
    const read = () => setCount(linkedGroups(readPage()));
    const end = followPage(read);
    const timer = setTimeout(read, SECOND_COUNT_MS);
    return () => {
      clearTimeout(timer);
      end();
    };
  }, [filePath, readPage]);
  useEffect(() => (isShown ? claimLinkedLookNotice() : undefined), [isShown]);
  if (wasOn !== on) {
    setWasOn(on);
    setHiddenNotice(!on);
  }
  useEffect(() => {
    if (!hiddenNotice) return;
    const timer = setTimeout(() => setHiddenNotice(false), HIDDEN_NOTICE_MS);
    return () => clearTimeout(timer);
  }, [hiddenNotice]);
  return {
    count,
    on,
    hiddenNotice,
    toggle: useCallback(() => set(!on), [set, on]),
    show: useCallback(() => set(true), [set]),
    dismiss: useCallback(() => setHiddenNotice(false), []),
  };
}
