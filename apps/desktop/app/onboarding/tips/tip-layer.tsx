// A tip as the person sees it: a card with a short scene, and a ring around the control that it speaks of. All else stays in
// use, and the keyboard stays where it is.
import { RotateCcw, X } from 'lucide-react';
import { type CSSProperties, type ReactNode, useId, useRef, useState } from 'react';
import { Button, IconButton } from '../../core/kit/controls/button.tsx';
import { TOAST_EDGE, toastLift } from '../../core/kit/place/toast-lift.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { useDismissal } from '../dismissal.ts';
import { isAnythingOver, isWriting } from '../moment-host.ts';
import { usePageVisible, usePrefersReducedMotion } from '../scenes/flags.ts';
import { type Spot, useSpot } from '../spot.ts';
import { useWayBack } from '../way-back.ts';
import { TipSceneFor } from './scenes/tip-scene-for.tsx';
import { leaveTip, lookAtTip, type ShownTip } from './shown-tip.ts';
import './tip-layer.css';

/**
 * The distance from the bottom edge for a docked card when `toastLift` gives 0.
 */
const EDGE_PX = 12;

/** `onTry` is told how the button was pressed. */
export function TipLayer({ tip, onTry }: { tip: ShownTip; onTry(method: string): void }): ReactNode {
  const { t } = useTranslation();
  const { def, variant, leaving } = tip;
  const card = useRef<HTMLElement>(null);
  const titleId = useId();
  // This callback is what drives `lookAtTip`, so the reading time and the limit for a hidden tip
  // depend on `useSpot` calling it. While something lies over the page or the person writes, the
  // tip is told that it is hidden, and the same answer is returned for the spot.
  const spot = useSpot(def.anchor, card, () => {
    const isAside = isAnythingOver() || isWriting();
    lookAtTip(Date.now(), isAside);
    return isAside;
  });
  useWayBack(card);
  // Escape closes the tip and makes it sink, while `anchor` makes it shrink. If both come, the
  // first counts, because `leaveTip` ignores a tip that is already leaving.
  useDismissal(
    def.anchor,
    () => leaveTip('close', 'escape'),
    () => leaveTip('anchor'),
  );
  // `titleKey` is taken out and left alone: the heading comes from `tip.title`, which was chosen
  // beforehand together with its parameters.
  const { titleKey: _, bodyKey, stepKeys, tryKey } = def.copy;
  const isAside = spot?.isAside === true;
  // An anchored tip docks too when its spot has no ring. The comparison is with null on purpose:
  // while there is no spot yet, `spot?.ring` is undefined, so the card isn't taken for docked
  // before its place is known.
  const isDocked = variant === 'docked' || spot?.ring === null;
  return (
    <div className="tp-layer" data-aside={isAside || undefined} data-leaving={leaving}>
      {spot?.ring && <span className="tp-ring" style={spot.ring} aria-hidden="true" />}
      <section
        ref={card}
        className="tp-card"
        role="status"
        aria-labelledby={titleId}
        data-testid="tip"
        data-tip={def.key}
        data-docked={isDocked || undefined}
        style={spot ? styleOf(spot, isDocked) : undefined}
        // A press here takes the keyboard from nobody.
        onMouseDown={(event) => event.preventDefault()}
      >
        <Scene tip={tip} isPlaying={!isAside && !leaving}>
          <h2 id={titleId}>
            {def.key === 'together' && <i className="tp-live" aria-hidden="true" />}
            {t(tip.title.key, tip.title.params)}
          </h2>
          {bodyKey && <p>{t(bodyKey)}</p>}
          {stepKeys && (
            <ol>
              {stepKeys.map((key) => (
                <li key={key}>{t(key)}</li>
              ))}
            </ol>
          )}
        </Scene>
        <Button
          className="tp-try"
          testId="tip-try"
          onClick={({ detail }) => onTry(detail === 0 ? 'key' : 'press')}
        >
          {t(tryKey)}
        </Button>
      </section>
    </div>
  );
}

/** The stage, what stands below it, and the button that plays it again. */
function Scene({
  tip,
  isPlaying,
  children,
}: {
  tip: ShownTip;
  isPlaying: boolean;
  children: ReactNode;
}): ReactNode {
  const { t } = useTranslation();
  const isVisible = usePageVisible();
  // Either the person's setting or the tip itself can hold the scene still. The replay button is
  // then not rendered.
  const isStill = usePrefersReducedMotion() || tip.isStill === true;
  // Only the change of this number matters. Each press hands the scene another value, and that
  // starts it over.
  const [replay, setReplay] = useState(0);
  // Set by the scene through `onDone`, and keeps the replay button disabled until the passes are
  // over. The setter keeps its identity between renders, so the effect in `useTipClock` that
  // reports it doesn't run again for nothing.
  const [isDone, setDone] = useState(false);
  return (
    <>
      <div className="tp-stage">
        <div>
          <TipSceneFor
            id={tip.def.key}
            playing={isPlaying && isVisible}
            reduced={isStill}
            replay={replay}
            onDone={setDone}
          />
        </div>
        <IconButton className="tp-close" label={t('tips.close')} onClick={() => leaveTip('close', 'button')}>
          <X size={16} aria-hidden="true" />
        </IconButton>
      </div>
      {children}
      {!isStill && (
        <IconButton
          className="tp-replay"
          label={t('tips.replay')}
          disabled={!isDone}
          onClick={() => setReplay(replay + 1)}
        >
          <RotateCcw size={16} aria-hidden="true" />
        </IconButton>
      )}
    </>
  );
}

/**
 * Places the card and sets the point from which it grows. A docked card, or one without a ring,
 * stands at the bottom and grows from the middle of its lower edge; the others take the place
 * worked out by `useSpot`.
 */
function styleOf({ card, ring }: Spot, isDocked: boolean): CSSProperties {
  if (isDocked || !ring) {
    const lift = toastLift();
    // A lift of 0 falls back to `EDGE_PX`, which gives 12px; any other lift gets `TOAST_EDGE`
    // added. The safe area comes on top in both cases.
    const bottom = `calc(${lift ? lift + TOAST_EDGE : EDGE_PX}px + env(safe-area-inset-bottom))`;
    return { bottom, ...pointerAt('50%', '100%') };
  }
  const { left, top, side, pointerX, pointerY } = card;
  // The point lies on the edge that faces the control: the lower one for a card above it,
  // otherwise the upper one.
  if (side !== 'beside') return { left, top, ...pointerAt(`${pointerX}px`, side === 'above' ? '100%' : '0%') };
  // Beside the control, a card that starts left of the ring grows from its right edge. With `left`
  // 100 and a ring at 400, x is `100%`.
  return { left, top, ...pointerAt(left < ring.left ? '100%' : '0%', `${pointerY}px`) };
}

/** The card grows from there, and goes back. */
const pointerAt = (x: string, y: string) => ({ '--tp-x': x, '--tp-y': y }) as CSSProperties;
