// The scenes of the editor's introduction and of the tips, on the stages on which people see them.
import type { ReactNode } from 'react';
import { INTRO_KINDS } from '../onboarding/editor-intro/features.ts';
import '../onboarding/editor-intro/editor-intro-dialog.css';
import { INTRO_SCENES } from '../onboarding/editor-intro/scenes/intro-scenes.ts';
import { TIPS } from '../onboarding/tips/catalogue.ts';
import { TipSceneFor } from '../onboarding/tips/scenes/tip-scene-for.tsx';
import '../onboarding/tips/tip-layer.css';

/**
 * Scene takes no props, so whoever shows a stand needs to know nothing about it; each entry below
 * closes over what its scene needs.
 */
type Stand = [name: string, Scene: () => ReactNode];

/**
 * Spread into tips and introduction alike, so both play with full motion.
 */
const PLAYED = { playing: true, reduced: false, replay: 0, onDone: () => {} };

/**
 * Built once when the module loads. Each Scene thus keeps its identity, and a new render doesn't
 * mount it afresh.
 */
const OF_TIPS = Object.keys(TIPS).map(
  (id): Stand => [
    `Tip: ${id}`,
    () => (
      <div className="tp-stage">
        <div>
          <TipSceneFor id={id} {...PLAYED} />
        </div>
      </div>
    ),
  ],
);

/**
 * One stand for each pair of feature and kind: two features with three kinds would give six, in
 * one flat list.
 */
const OF_INTRO = Object.entries(INTRO_SCENES).flatMap(([feature, Scene]) =>
  INTRO_KINDS.map(
    (kind): Stand => [
      `Introduction: ${feature}, ${kind}`,
      () => (
        <div className="eid-stage">
          <Scene {...PLAYED} kind={kind} input="mouse" form="desk" />
        </div>
      ),
    ],
  ),
);

export const INTRO_STANDS: readonly Stand[] = [...OF_TIPS, ...OF_INTRO];
