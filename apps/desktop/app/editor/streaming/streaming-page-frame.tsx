// The page that an AI is writing, to be watched while it grows. Nothing in it can be used, and none of its scripts run.
import { useEffect, useRef } from 'react';
import { createStreamViewer, type StreamViewer, type WatchedPage } from './stream-viewer.ts';
import './streaming-page-frame.css';

interface StreamingPageFrameProps extends Partial<WatchedPage> {
  /** What the frame is called for a screen reader. */
  title: string;
  /** Called once, when the first text of the stream is on screen. */
  onFirstPaint?: () => void;
}

export function StreamingPageFrame({
  html = '',
  seed = null,
  baseHref = null,
  title,
  onFirstPaint,
}: StreamingPageFrameProps) {
  const frame = useRef<HTMLIFrameElement>(null);
  const viewer = useRef<StreamViewer | null>(null);
  const firstPaint = useRef(onFirstPaint);
  firstPaint.current = onFirstPaint;

  useEffect(() => {
    const el = frame.current;
    if (!el) return;
    const watching = createStreamViewer(el, () => firstPaint.current?.());
    viewer.current = watching;
    el.addEventListener('load', watching.loaded);
    if (el.contentDocument?.URL === 'about:srcdoc' && el.contentDocument.readyState === 'complete') {
      watching.loaded();
    }
    return () => {
      el.removeEventListener('load', watching.loaded);
      watching.stop();
    };
  }, []);
  useEffect(() => viewer.current?.show({ html, seed, baseHref }), [html, seed, baseHref]);

  return (
    <iframe
      ref={frame}
      className="streaming-page-frame"
      title={title}
      // The page's own scripts and handlers would run in the shell's name.
      sandbox="allow-same-origin"
      srcDoc={EMPTY_PAGE}
    />
  );
}

const EMPTY_PAGE = '<!doctype html><html><head></head><body></body></html>';
