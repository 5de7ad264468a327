// An ask found nothing in the shared folders: its person lets the computer look elsewhere, once, and picks what goes. Nobody
// else learns of it.
import { LockKeyhole } from 'lucide-react';
import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { prefersReducedMotion } from '../../../core/kit/movement/reduced-motion.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { SourcesHost } from '../hosts/sources-host.ts';
import type { SourcesPayload } from './after-look.ts';
import { CardBody } from './card-body.tsx';
import { CardFoot } from './card-foot.tsx';
import { installSourcesStyle } from './sources-style.ts';
import { useLook } from './use-look.ts';

/** The thread's own frame around whatever is to be decided. */
export type DockFrame = (props: { labelId: string; foot: ReactNode; children: ReactNode }) => ReactNode;

export interface LookElsewhereCardProps {
  host: SourcesHost;
  payload: SourcesPayload;
  /** "after": a look is over, and its folder could be shared. */
  layout: 'dock' | 'after';
  /** Of a "dock". */
  Frame?: DockFrame;
  /** The team or firm that has asked. */
  team: string;
  /** Nothing can be sent to whoever has asked. */
  isBlocked?: boolean;
  onSent?(name: string | null): void;
  onNotHere?(): void;
  /** Nothing is left of it to show. "nowhere": this computer can't look for it. */
  onDone(why?: 'nowhere'): void;
}

const FOLD_MS = 180;

export function LookElsewhereCard(props: LookElsewhereCardProps): ReactNode {
  const { host, payload, layout, Frame, isBlocked = false, onSent = () => {}, onNotHere, onDone } = props;
  installSourcesStyle();
  const labelId = useId();
  const words = useTranslation();
  const isOver = layout === 'after';
  const look = useLook({ host, payload, isOver, onSent });
  const { phase, sent, offer } = look.state;
  const [isFolding, setFolding] = useState(false);
  const card = useRef<HTMLElement>(null);
  useKeyboardIn(card, isOver ? '' : phase);

  const fold = (): void => {
    setFolding(true);
    setTimeout(() => onDone(), prefersReducedMotion() ? 0 : FOLD_MS);
  };
  const isNowhere = phase === 'hidden' && offer !== null;
  const isOut = isNowhere || (phase === 'wiped' && (isOver || sent));
  // biome-ignore lint/correctness/useExhaustiveDependencies: it goes once.
  useEffect(() => {
    if (isOut && !isFolding) onDone(isNowhere ? 'nowhere' : undefined);
  }, [isOut]);

  const foot = (
    <CardFoot
      look={look}
      words={words}
      payload={payload}
      isBlocked={isBlocked}
      onClose={() => {
        look.end('closed');
        fold();
      }}
      onNotHere={
        onNotHere &&
        (() => {
          look.end('not-here');
          onNotHere();
        })
      }
    />
  );
  const section = (
    <section
      ref={card}
      className="tsrc-card"
      data-testid="tm-src-card"
      data-layout={layout === 'dock' ? 'dock' : 'sheet'}
      data-phase={phase}
      data-target={payload.targetId}
      data-folding={isFolding || undefined}
      aria-labelledby={Frame ? undefined : labelId}
    >
      <p className="tsrc-private-to">
        <LockKeyhole size={14} aria-hidden="true" />
        {words.t('teammate.w3.sources.onlyYou')}
      </p>
      <CardBody {...props} look={look} words={words} labelId={labelId} />
      {!Frame && <div className="tsrc-foot">{foot}</div>}
    </section>
  );
  if (isOver && !(phase === 'share-offer' || phase === 'shared')) return null;
  return Frame ? (
    <Frame labelId={labelId} foot={foot}>
      {section}
    </Frame>
  ) : (
    section
  );
}

/**
 * The card was opened by a press. What had the keyboard then is gone, as after each of its steps: the line below may have got
 * it meanwhile, and keeps it once somebody writes there.
 */
function useKeyboardIn(card: React.RefObject<HTMLElement | null>, phase: string): void {
  const isNew = useRef(true);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each step has its own controls.
  useEffect(() => {
    const { activeElement: now, body } = document;
    const title = card.current?.querySelector('h2');
    const isFree = now === body || now === title;
    const isUnused = isNew.current && now instanceof HTMLTextAreaElement && now.value === '';
    isNew.current = false;
    if (!title || !(isFree || isUnused)) return;
    const first =
      card.current!.querySelector<HTMLElement>('input:checked') ?? card.current!.querySelector('input');
    (first ?? title).focus({ preventScroll: true });
  }, [phase]);
}
