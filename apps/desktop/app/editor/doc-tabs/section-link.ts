// Copies the address of a section of the open page.
import { useRef, useState } from 'react';
import { showPromptOverlay } from '../../core/kit/notices/notices.ts';
import { linkForOthers } from '../../core/service/link-for-others.ts';
import type { Translate } from '../../core/words/translate.ts';

const SHOWN_MS = 1600;

export function sectionLink(id: string): string {
  return linkForOthers(`${location.pathname}#${id}`);
}

/** The heading whose link was just copied, and how to copy one. */
export function useSectionLink(t: Translate): [copied: string | null, copy: (id: string) => Promise<void>] {
  const [copied, setCopied] = useState<string | null>(null);
  const latest = useRef(t);
  latest.current = t;
  const copy = async (id: string) => {
    try {
      await navigator.clipboard.writeText(sectionLink(id));
    } catch {
      const message = latest.current('doc.copyLink') || 'Copy link to section';
      await showPromptOverlay(message, { defaultValue: sectionLink(id) });
      return;
    }
    setCopied(id);
    setTimeout(() => setCopied((now) => (now === id ? null : now)), SHOWN_MS);
  };
  return [copied, copy];
}
