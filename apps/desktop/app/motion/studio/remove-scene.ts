// Takes a scene out of an explainer. A picture that other scenes show, too, stays with them.
import type { ExplainerScript } from '#shared/motion/explainer/script.ts';
import type { MotionOp } from '#shared/motion/scene-operations.ts';

/** The first of the scenes that show its picture has it from then on, and the others show that one's. */
export function removalOps({ scenes }: Pick<ExplainerScript, 'scenes'>, id: string): MotionOp[] {
  const picture = scenes.find((scene) => scene.id === id)?.visual;
  const users = scenes.filter(({ visual }) => visual?.kind === 'use' && visual.ref === id);
  const isBorrowed = picture?.kind === 'use';
  const { svg, model3d } = picture ?? {};
  const heir = isBorrowed ? picture.ref : svg || model3d ? users[0]?.id : undefined;
  const handedOn = users.map(({ id: user, visual }): MotionOp => {
    const { ref: _gone, ...own } = visual!;
    const drawn = { ...own, kind: 'diagram', ...(svg && { svg }), ...(model3d && { model3d }) };
    return { t: 'visual', id: user, visual: user === heir ? drawn : { ...own, ref: heir } };
  });
  return [...(heir ? handedOn : []), { t: 'remove', id }];
}
