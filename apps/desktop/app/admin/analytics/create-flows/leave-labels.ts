// Where a run was left that didn't finish, in words.
import { labelFor } from '../sheet/labels.ts';

const LEAVE_LABEL = {
  chat_answer: 'First answer',
  chat_questions: 'Chat questions',
  cowrite_setup: 'Vyr outline',
  questions: 'Questions',
  gallery: 'Choosing a design',
};
const BUILDING = 'building:';
const BUILD_STEP = {
  plan: 'planning',
  design: 'the design',
  write: 'writing',
  pictures: 'pictures',
};
/** These aren't parts of the building itself. */
const AROUND = ['start', 'failed'];

export function leftAtLabel(key: string): string {
  if (!key.startsWith(BUILDING)) return labelFor(LEAVE_LABEL, key);
  const step = key.slice(BUILDING.length);
  const name = labelFor(BUILD_STEP, step);
  return AROUND.includes(step) ? name.charAt(0).toUpperCase() + name.slice(1) : `Build ▸ ${name}`;
}
