// The speaker's own window beside a presentation. The shell opens it, writes its page and draws into it.
import { type ReactNode, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { trackFeature } from '../../core/analytics/feature-use.ts';
import { createLogger } from '../../core/log/logger.ts';
import { PresenterView } from './presenter-view.tsx';

export interface PresenterViewOptions {
  /** A presentation is running. */
  active: boolean;
  /** The page's text. */
  content: string;
  /** Its head styles. */
  styles: string;
  baseUrl: string;
}

export interface PresenterViewHandle {
  open(): void;
  toggle(): void;
  isOpen: boolean;
  /** Draws into the window; to be placed anywhere in the shell. */
  node: ReactNode;
}

const log = createLogger('presenter');
const PAGE =
  '<!doctype html><html><head><meta charset="utf-8">' +
  '<meta name="viewport" content="width=device-width, initial-scale=1">' +
  // The typefaces of the slides: a stylesheet that is drawn in can't bring them.
  '<link rel="stylesheet" href="/static/fonts.css"></head><body></body></html>';

/** Opening it again reaches the same window. */
export function openPresenterWindow(): Window | null {
  try {
    const opened = window.open('', 'lx-presenter', 'popup=yes,width=1180,height=760');
    if (!opened || opened.closed) return null;
    opened.document.open();
    // biome-ignore lint/plugin: the markup is ours.
    opened.document.write(PAGE);
    opened.document.close();
    return opened;
  } catch (error) {
    log.warn('[presenter] window.open failed', error);
    return null;
  }
}

export function usePresenterView(options: PresenterViewOptions): PresenterViewHandle {
  const { active, content, styles, baseUrl } = options;
  /** The window is null when the browser refused to open one. */
  const [view, setView] = useState<{ window: Window | null } | null>(null);
  const held = useRef(view);
  held.current = view;

  const close = useCallback(() => {
    try {
      if (held.current?.window && !held.current.window.closed) held.current.window.close();
    } catch {
      // It is on its way out already.
    }
    setView(null);
  }, []);
  const open = useCallback(() => {
    trackFeature('editor.preview', { variant: 'presenter' });
    setView({ window: openPresenterWindow() });
  }, []);
  const toggle = useCallback(() => (held.current ? close() : open()), [open, close]);

  const wasActive = useRef(active);
  useEffect(() => {
    if (wasActive.current && !active) close();
    wasActive.current = active;
  }, [active, close]);
  useEffect(() => close, [close]);

  return useMemo(
    () => ({
      open,
      toggle,
      isOpen: view !== null,
      node: view && (
        <PresenterView
          window={view.window}
          content={content}
          styles={styles}
          baseUrl={baseUrl}
          onClose={close}
        />
      ),
    }),
    [view, open, toggle, close, content, styles, baseUrl],
  );
}
