// A page that opens while an AI is still writing it is followed to the end of its run. The code for that comes with the
// first such page.
import { pageInTheMaking } from '../open-page/open-file.ts';

/** Works until the function that it answers is called. A page that was opened before counts, too. */
export function followPagesInTheMaking(): () => void {
  const follow = async () => {
    const file = pageInTheMaking.get();
    if (file) await (await import('./resume-poll.ts')).resumeGeneration(file);
  };
  void follow();
  return pageInTheMaking.subscribe(follow);
}
