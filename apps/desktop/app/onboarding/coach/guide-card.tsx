// Points at a control and says what it is for. Everything under it stays in use, and the keyboard stays where it is.
import { X } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { useDismissal } from '../dismissal.ts';
import { isAnythingOver } from '../moment-host.ts';
import { useSpot } from '../spot.ts';
import { useWayBack } from '../way-back.ts';
import './guide-card.css';
import type { Guide } from './guides.ts';

export function GuideCard({ guide, onClose }: { guide: Guide; onClose(): void }): ReactNode {
  const { t } = useTranslation();
  const [at, setAt] = useState(0);
  const { anchor, title, body } = guide.steps[at]!;
  const card = useRef<HTMLElement>(null);
  // A menu or dialog that the person has opened comes first.
  const spot = useSpot(anchor, card, isAnythingOver);
  useWayBack(card);
  const ring = spot?.ring;
  const isLast = at === guide.steps.length - 1;
  const goOn = (): void => (isLast ? onClose() : setAt(at + 1));
  // Whoever uses the control has understood.
  useDismissal(anchor, onClose, goOn);
  return (
    <div className="gc-layer" data-aside={spot?.isAside || undefined}>
      {ring && <span className="gc-ring" style={ring} aria-hidden="true" />}
      <section
        ref={card}
        className="gc-card"
        role="status"
        data-testid="guide-card"
        data-docked={ring ? undefined : ''}
        style={ring ? { left: spot.card.left, top: spot.card.top } : undefined}
        // A press here takes the keyboard from nobody.
        onMouseDown={(event) => event.preventDefault()}
      >
        <header>
          <h2>{t(title)}</h2>
          <IconButton label={t('common.close')} onClick={onClose}>
            <X size={16} aria-hidden="true" />
          </IconButton>
        </header>
        <p>{t(body)}</p>
        <footer>
          {guide.steps.length > 1 && <small>{t('coach.step', { n: at + 1, count: guide.steps.length })}</small>}
          <Button look="primary" onClick={goOn}>
            {t(isLast ? 'coach.done' : 'coach.next')}
          </Button>
        </footer>
      </section>
    </div>
  );
}
