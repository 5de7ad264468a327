// Copies an address, and shows for a moment that it has been copied.
import { useEffect, useRef, useState } from 'react';
import { createLogger } from '../../core/log/logger.ts';

const SHOWN_MS = 2000;
const log = createLogger('publish');

/** `tag` names the sheet in the log. */
export function useCopied(tag: string): { isCopied: boolean; copy(text: string): Promise<void> } {
  const [isCopied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  return {
    isCopied,
    async copy(text) {
      if (!navigator.clipboard?.writeText) return log.warn(`[${tag}] clipboard unavailable`);
      try {
        await navigator.clipboard.writeText(text);
      } catch (error) {
        return log.warn(`[${tag}] clipboard refused`, (error as Error)?.name);
      }
      setCopied(true);
      clearTimeout(timer.current);
      timer.current = setTimeout(() => setCopied(false), SHOWN_MS);
    },
  };
}
