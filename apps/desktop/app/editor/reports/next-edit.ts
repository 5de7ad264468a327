// Tells when the person has changed the page again, for an offer that stands only until then.
import { onFrameReport } from './frame-reports.ts';

/** The change that is under way in the page at this moment, and is its next undo step, is not the one that counts. */
export function afterNextEdit(act: () => void): void {
  let isStepMade = false;
  const ends = [
    onFrameReport('undo-state', ({ lastOp }) => {
      if (isStepMade || lastOp !== 'push') done();
      isStepMade = true;
    }),
    // Typing is told long before it is a step.
    onFrameReport('operation', () => isStepMade && done()),
  ];
  const done = () => {
    for (const end of ends) end();
    act();
  };
}
