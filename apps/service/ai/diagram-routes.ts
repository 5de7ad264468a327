// What a drawing asks: which of its shapes belong together, and which one could come next. Reading them in their order stands in
// for an AI.
import { cleanShapes } from '../../desktop/main/device-ai/skills/diagram.ts';
import { type Area, signedIn } from '../serving/area.ts';

const STEPS = ['Collect ideas', 'Choose one', 'Try it out', 'Ask others', 'Improve it', 'Share it'];
/** Shapes whose middles lie closer than this, in percent, stand in one row. */
const SAME_ROW = 10;

export function diagramArea(): Area {
  return {
    routes: {
      'POST /ai/diagram/connect': signedIn(async ({ json }) => {
        const middle = ({ y, h }: { y: number; h: number }) => y + h / 2;
        const shapes = cleanShapes((await json()).shapes).toSorted((a, b) =>
          Math.abs(middle(a) - middle(b)) < SAME_ROW ? a.x - b.x : middle(a) - middle(b),
        );
        return { links: shapes.slice(1).map(({ id }, at) => ({ from: shapes[at]!.id, to: id })) };
      }),
      'POST /ai/diagram/next': signedIn(async ({ json }) => {
        const labels = cleanShapes((await json()).shapes).map(({ label }) => label);
        const label = STEPS.find((step) => !labels.includes(step));
        return label ? { label, shape: 'round-rectangle' } : null;
      }),
    },
  };
}
