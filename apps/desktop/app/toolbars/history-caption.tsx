// Says for a moment what an undo or a redo was about.
import { type ReactNode, useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { HISTORY_APPLIED_EVENT } from '../core/window-events.ts';
import { useTranslation } from '../core/words/provider.tsx';
import { ensureEditorBarStyles } from './bar/bar-styles.ts';

/**
 * A window event sets one caption, which a portal shows straight under document.body until a timer
 * clears it. A later event replaces the caption and restarts the timer, so captions never queue
 * up.
 */
const SHOWN_MS = 1400;
const KINDS = new Set(['text', 'style', 'insert', 'delete', 'move', 'ai', 'change']);

export function useHistoryCaption(): ReactNode {
  const { t } = useTranslation();
  const [caption, setCaption] = useState<{ dir: 'undo' | 'redo'; kind: string; n: number } | null>(null);
  useEffect(() => {
    ensureEditorBarStyles();
    let hiding = 0;
    // The event's detail is checked field by field: none at all is ignored, and a dir other than
    // 'redo' counts as an undo.
    const show = (event: Event) => {
      const { detail } = event as CustomEvent<{ dir?: string; kind?: string } | null>;
      if (!detail) return;
      const dir = detail.dir === 'redo' ? 'redo' : 'undo';
      const kind = KINDS.has(String(detail.kind)) ? String(detail.kind) : 'change';
      // The number becomes the span's key, so the same caption twice in a row still mounts a new
      // element.
      setCaption((now) => ({ dir, kind, n: (now?.n ?? 0) + 1 }));
      // Without this, events at 0 and 1000 ms would lose the second caption at 1400 instead of
      // 2400.
      clearTimeout(hiding);
      hiding = window.setTimeout(() => setCaption(null), SHOWN_MS);
    };
    window.addEventListener(HISTORY_APPLIED_EVENT, show);
    return () => {
      window.removeEventListener(HISTORY_APPLIED_EVENT, show);
      clearTimeout(hiding);
    };
  }, []);
  return createPortal(
    <div className="eb-caption" role="status" aria-live="polite">
      {caption && (
        <span key={caption.n} data-testid="history-caption">
          {t(caption.dir === 'redo' ? 'history.redid' : 'history.undid', {
            what: t(`history.kind.${caption.kind}`),
          })}
        </span>
      )}
    </div>,
    document.body,
  );
}
