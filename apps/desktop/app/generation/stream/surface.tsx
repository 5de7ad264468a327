// The surface on which a run is watched: its cards in one column, the newest in view, and the way out.
import { X } from 'lucide-react';
import { type ReactNode, useEffect, useRef } from 'react';
import { IconButton } from '../../core/kit/controls/button.tsx';
import { displayFaceMode, STREAM_THEME_CSS, warmStreamFonts } from '../../core/kit/type/stream-theme.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { recordFlowAction } from '../../create/run-log/run-log.ts';
import type { GenStreamEvent } from './card-state.ts';
import { useFollowScroll } from './follow-scroll.ts';
import './surface.css';

interface SurfaceProps {
  /** What was asked. */
  lede?: ReactNode;
  /** Grows with each new card. */
  appendTick: number;
  /** What the person can do now. */
  dock?: ReactNode;
  onClose(): void;
  children: ReactNode;
}

export function GenStreamSurface({ lede, appendTick, dock, onClose, children }: SurfaceProps): ReactNode {
  const { t, locale } = useTranslation();
  const root = useRef<HTMLDivElement>(null);
  const scroller = useRef<HTMLDivElement>(null);
  useFollowScroll(scroller, appendTick);
  useEffect(warmStreamFonts, []);
  const close = (): void => {
    recordFlowAction('stream_close', { step: lastActiveKind(root.current) });
    onClose();
  };
  return (
    <div ref={root} className="gss-root" data-display={displayFaceMode(locale)}>
      <style>{STREAM_THEME_CSS}</style>
      <header className="gss-bar">
        <p className="gss-lede" dir="auto">
          {lede}
        </p>
        <IconButton label={t('genStream.close')} onClick={close} testId="gen-stream-close">
          <X size={20} />
        </IconButton>
      </header>
      <div
        ref={scroller}
        className="gss-scroll"
        role="region"
        aria-label={t('genStream.column')}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: people scroll it by keys.
        tabIndex={0}
      >
        <div className="gss-column">{children}</div>
      </div>
      {dock}
    </div>
  );
}

/** The create flow finds the cards by these attributes when it hands the column over to the choice of a design. */
export function StreamCard(props: {
  event: Pick<GenStreamEvent, 'kind' | 'status'>;
  followsEnd?: boolean;
  isLeaving?: boolean;
  children: ReactNode;
}): ReactNode {
  const { kind, status } = props.event;
  return (
    <section
      className="gss-card"
      data-testid={`gen-stream-card-${kind}`}
      data-kind={kind}
      data-status={status}
      data-follow={props.followsEnd ? 'end' : undefined}
      data-leaving={props.isLeaving || undefined}
    >
      {props.children}
    </section>
  );
}

function lastActiveKind(root: HTMLElement | null): string | null {
  const active = root?.querySelectorAll<HTMLElement>('.gss-card[data-status="active"][data-kind]');
  return [...(active ?? [])].at(-1)?.dataset.kind ?? null;
}
