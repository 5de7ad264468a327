// Counts how the proposals about a page are used: how often they are seen, opened, applied and dismissed. No word of them leaves.
import { useEffect, useRef } from 'react';
import type { PageIntelItem } from '#shared/documents/intelligence/items.ts';
import { trackEditorAi } from '../../core/analytics/editor-ai-census.ts';
import { rowProps } from './own-items.ts';

const FEATURE = { feature: 'page_intel' } as const;

export function countUse(action: 'run' | 'dismissed', item: PageIntelItem): void {
  trackEditorAi({ ...FEATURE, action, ...rowProps(item) });
}

/** The chip counts once for a page. */
export function useCountedLooks(
  filePath: string,
  isShown: boolean,
  isOpen: boolean,
  { issues, ideas }: { issues: number; ideas: number },
): void {
  const found = useRef({ issues, changes: ideas });
  found.current = { issues, changes: ideas };
  const seenOn = useRef<string | null>(null);
  useEffect(() => {
    if (!isShown || seenOn.current === filePath) return;
    seenOn.current = filePath;
    trackEditorAi({ ...FEATURE, action: 'chip_shown' });
  }, [filePath, isShown]);
  useEffect(() => {
    if (!isOpen) return;
    trackEditorAi({ ...FEATURE, action: 'sheet_opened', ...found.current });
    return () => trackEditorAi({ ...FEATURE, action: 'sheet_closed' });
  }, [isOpen]);
}
