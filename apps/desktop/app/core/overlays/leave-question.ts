// Work on a screen that is lost when another place comes on screen: whoever holds it is asked before. Closing the window
// is the browser's own question.

type Question = () => Promise<boolean>;

let pending: Question | null = null;

/** `question` answers whether the person goes. Nothing is asked any more once the function is called that this answers. */
export function askBeforeLeaving(question: Question): () => void {
  pending = question;
  return () => {
    if (pending === question) pending = null;
  };
}

/** Whoever goes has given the work up, and is not asked a second time. */
export async function mayLeave(): Promise<boolean> {
  const question = pending;
  if (question && !(await question())) return false;
  if (pending === question) pending = null;
  return true;
}
