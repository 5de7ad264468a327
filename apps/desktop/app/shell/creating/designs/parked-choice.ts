// A build may stop waiting while its person still looks at the designs. Their choice then takes it up again.
import type { KitChoice } from '../../../create/gallery/gallery-state.ts';
import { createFlow, galleryOffer } from '../flow/flow-state.ts';

type Answer = (choice: KitChoice | null | undefined) => void;

/** Runs of this window whose person is still choosing, by their folder. */
const waiting = new Map<string, Answer>();

/** Settles with the choice; undefined once the person has left the stream. */
export function choiceAfterParking(folderPath: string): Promise<KitChoice | null | undefined> {
  const isLeft = () => createFlow.get().run === null;
  // There is nothing left that closing the stream could stop.
  galleryOffer.set(null);
  return new Promise((resolve) => {
    const end = createFlow.subscribe(() => isLeft() && answer(undefined));
    const answer: Answer = (choice) => {
      end();
      waiting.delete(folderPath);
      resolve(choice);
    };
    waiting.set(folderPath, answer);
    if (isLeft()) answer(undefined);
  });
}

/** False when nobody in this window chooses for that folder any more. */
export function answerParked(folderPath: string, choice: KitChoice | null): boolean {
  const answer = waiting.get(folderPath);
  answer?.(choice);
  return answer !== undefined;
}
