// Points at a control and says what it is for. Everything under it stays in use, and the keyboard stays where it is.
import { X } from 'lucide-react';
import {
  type CSSProperties,
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import { findAnchor } from '../find-anchor.ts';
import { isAnythingOver } from '../moment-host.ts';
import './guide-card.css';
import type { Guide } from './guides.ts';

const GAP_PX = 14;
const EDGE_PX = 12;
const FOLLOWS_MS = 250;

export function GuideCard({ guide, onClose }: { guide: Guide; onClose(): void }): ReactNode {
  const { t } = useTranslation();
  const [at, setAt] = useState(0);
  const { anchor, title, body } = guide.steps[at]!;
  const card = useRef<HTMLElement>(null);
  const { spot, isCovered } = useSpot(anchor, card);
  const isLast = at === guide.steps.length - 1;
  const goOn = useEffectEvent(() => (isLast ? onClose() : setAt(at + 1)));
  useEffect(() => {
    const onKey = ({ key }: KeyboardEvent): void => {
      if (key === 'Escape') onClose();
    };
    // Whoever uses the control has understood.
    const onPress = ({ target }: MouseEvent): void => {
      if (target instanceof Node && findAnchor(anchor)?.contains(target)) goOn();
    };
    addEventListener('keydown', onKey);
    addEventListener('click', onPress, true);
    return () => {
      removeEventListener('keydown', onKey);
      removeEventListener('click', onPress, true);
    };
  }, [anchor, onClose]);
  return (
    <div className="gc-layer" hidden={isCovered}>
      {spot && <span className="gc-ring" style={spot.ring} aria-hidden="true" />}
      <section
        ref={card}
        className="gc-card"
        role="status"
        data-testid="guide-card"
        data-docked={spot ? undefined : ''}
        style={spot?.card}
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

interface Spot {
  ring: CSSProperties;
  card: CSSProperties;
}

/** Follows the control while the screen around it changes. */
function useSpot(
  anchor: string,
  card: RefObject<HTMLElement | null>,
): { spot: Spot | null; isCovered: boolean } {
  const [place, setPlace] = useState<{ spot: Spot | null; isCovered: boolean }>({
    spot: null,
    isCovered: false,
  });
  useLayoutEffect(() => {
    const look = (): void => {
      // A menu or dialog that the person has opened comes first.
      const isCovered = isAnythingOver();
      const next = {
        isCovered,
        spot: card.current && !isCovered ? spotOf(findAnchor(anchor), card.current) : null,
      };
      setPlace((now) => (JSON.stringify(now) === JSON.stringify(next) ? now : next));
    };
    look();
    const timer = setInterval(look, FOLLOWS_MS);
    addEventListener('resize', look);
    return () => {
      clearInterval(timer);
      removeEventListener('resize', look);
    };
  }, [anchor, card]);
  return place;
}

/** Under the control where there is room, else over it. */
function spotOf(control: HTMLElement | null, card: HTMLElement): Spot | null {
  if (!control) return null;
  const { left, top, width, height, bottom } = control.getBoundingClientRect();
  const { offsetWidth, offsetHeight } = card;
  const middle = left + width / 2 - offsetWidth / 2;
  const isUnder = bottom + GAP_PX + offsetHeight + EDGE_PX <= innerHeight;
  return {
    ring: { left, top, width, height, borderRadius: getComputedStyle(control).borderRadius },
    card: {
      left: Math.max(EDGE_PX, Math.min(middle, innerWidth - offsetWidth - EDGE_PX)),
      top: isUnder ? bottom + GAP_PX : Math.max(EDGE_PX, top - GAP_PX - offsetHeight),
    },
  };
}
