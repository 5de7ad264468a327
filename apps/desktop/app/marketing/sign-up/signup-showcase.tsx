// What plays beside the sign-up form: the demos, one after another.
import { type ReactNode, useRef, useState } from 'react';
import { prefersReducedMotion } from '../../core/kit/movement/reduced-motion.ts';
import { useLocalizedStage } from '../stage/localized-stage.ts';
import { MiniStage } from '../stage/view/mini-stage.tsx';
import { SidePage } from '../stage/view/side-page.tsx';
import { nextDemo, rememberDemo, rememberedDemo } from './remembered-demo.ts';
import './signup-showcase.css';
import { useSeen } from './use-seen.ts';

/** The end of a demo stays so long. */
export const DEMO_HOLD_MS = 1800;

/**
 * Plays the current demo once the box has been seen, and shows its side page until then. The end
 * of each demo brings on the next, in a circle.
 */
export default function SignupShowcase(): ReactNode {
  const demos = Object.values(useLocalizedStage().STAGE_DEMOS);
  // Read on the first render only; from then on `goOn` alone moves the place.
  const [at, setAt] = useState(() => rememberedDemo(demos.length));
  const [isReduced] = useState(prefersReducedMotion);
  const box = useRef<HTMLDivElement>(null);
  const isSeen = useSeen(box);

  const goOn = () => {
    const next = nextDemo(at, demos.length);
    // Stored with each change, so a new mount begins with the demo that was on, not with the
    // first.
    rememberDemo(next);
    setAt(next);
  };
  const demo = demos[at]!;
  // With less motion there is no `onEnd`, so the place never advances.
  return (
    <div ref={box} className="su" data-testid="signup-showcase">
      {isSeen ? (
        <MiniStage demo={demo} section="signup" restMs={DEMO_HOLD_MS} onEnd={isReduced ? undefined : goOn} />
      ) : (
        <SidePage d={demo} />
      )}
    </div>
  );
}
