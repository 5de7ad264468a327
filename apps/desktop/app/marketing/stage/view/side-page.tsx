// A demo as a still picture.
import { type ReactNode, useMemo } from 'react';
import { useLocalizedStage } from '../localized-stage.ts';
import type { StageDemo } from '../steps.ts';
import { stageTimeline } from '../timeline.ts';
import { StageWindow } from '../window/stage-window.tsx';
import { StageUi } from './stage-ui.ts';

export function SidePage({ d }: { d: StageDemo }): ReactNode {
  const { tl, phase } = useMemo(() => stillOf(d), [d]);
  return (
    <StageUi value={useLocalizedStage()}>
      <StageWindow demo={d} tl={tl} phase={phase} />
    </StageUi>
  );
}

/** The end of the step that the demo names, or of the demo. */
function stillOf(demo: StageDemo) {
  const tl = stageTimeline(demo);
  const { side = -1 } = demo;
  const named = tl.phases.findLastIndex(({ step }) => step === side);
  return { tl, phase: named < 0 ? tl.phases.length - 1 : named };
}
