// The small picture of the app that plays on the public pages, with a slider over the steps of each demo.
import { type ReactNode, useId, useMemo, useState } from 'react';
import { useLocalizedStage } from '../marketing/stage/localized-stage.ts';
import { stageTimeline } from '../marketing/stage/timeline.ts';
import { MiniStage } from '../marketing/stage/view/mini-stage.tsx';
import { StageUi } from '../marketing/stage/view/stage-ui.ts';
import { StageWindow } from '../marketing/stage/window/stage-window.tsx';
import './scene-pieces.css';

export function StagePieces(): ReactNode {
  const stage = useLocalizedStage();
  const { STAGE_DEMOS, VYR_CARDS, CARD_CHECKS, CARD_DATA, CARD_FORM, CARD_GAME } = stage;
  // The cards come after the demos in one list, and `at` is an index into that joined list. The
  // chooser is built from the same list, so its values stay within range.
  const cards = [...Object.values(VYR_CARDS), CARD_CHECKS, CARD_DATA, CARD_FORM, CARD_GAME];
  const demos = [...Object.values(STAGE_DEMOS), ...cards];
  const [at, setAt] = useState(0);
  // -1 means that nobody has moved the slider yet. The last step is shown then, whatever the
  // length of the demo.
  const [step, setStep] = useState(-1);
  const [chooser, slider] = [useId(), useId()];
  const demo = demos[at]!;
  const tl = useMemo(() => stageTimeline(demo), [demo]);
  const last = demo.steps.length - 1;
  // A step may span several phases, and the last of them shows it finished. With phases of the
  // steps 0, 0, 1, 1, 2, step 1 gives index 3.
  const phase = tl.phases.findLastIndex((one) => one.step === (step < 0 ? last : step));
  // The slider goes one place beyond the last step, and that place plays the demo. With four steps
  // `last` is 3, the slider ends at 4, and 4 plays.
  const isPlaying = step > last;
  return (
    <figure className="kit-scene">
      {isPlaying ? (
        <MiniStage demo={demo} />
      ) : (
        <StageUi value={stage}>
          <StageWindow demo={demo} tl={tl} phase={phase} caption />
        </StageUi>
      )}
      <figcaption>
        <label htmlFor={chooser}>Demo</label>
        <select
          id={chooser}
          className="ds-field"
          value={at}
          onChange={({ target }) => {
            setAt(Number(target.value));
            // Without this, a step from a longer demo could lie beyond the end of the new one:
            // step 5 with a `last` of 3 would start it playing.
            setStep(-1);
          }}
        >
          {demos.map(({ id }, index) => (
            <option key={id} value={index}>
              {id}
            </option>
          ))}
        </select>
        <label htmlFor={slider}>Step</label>
        <input
          id={slider}
          type="range"
          min={0}
          max={last + 1}
          value={step < 0 ? last : step}
          onChange={({ target }) => setStep(target.valueAsNumber)}
        />
        <output htmlFor={slider}>{isPlaying ? 'playing' : step < 0 ? last : step}</output>
      </figcaption>
    </figure>
  );
}
