// A build may stop waiting while its person still looks at the designs. Their choice then takes it up again.
import type { KitChoice } from '../../../create/gallery/gallery-state.ts';
import { aiRunning } from '../../ai-runs/run-status.ts';
import { createFlow, galleryOffer } from '../flow/flow-state.ts';

type Answer = (choice: KitChoice | null | undefined) => void;

/** Runs of this window whose person is still choosing, by their folder. */
const waiting = new Map<string, Answer>();

/** How to take a choice that came before its run had heard that nobody waits for it any more. */
const early = new Map<string, () => KitChoice | null>();

/** Settles with the choice; undefined once the person has left the stream. */
export function choiceAfterParking(folderPath: string): Promise<KitChoice | null | undefined> {
  const isLeft = () => createFlow.get().run === null;
  // There is nothing left that closing the stream could stop.
  galleryOffer.set(null);
  const take = early.get(folderPath);
  if (take) return Promise.resolve(take());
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

/** Settles once that run has the choice, or false when none in this window takes it: then no other is at work any more. */
export async function answerParked(folderPath: string, choice: KitChoice | null): Promise<boolean> {
  const answer = waiting.get(folderPath);
  answer?.(choice);
  if (answer || !aiRunning.get().active) return answer !== undefined;
  const { promise, resolve } = Promise.withResolvers<boolean>();
  const end = aiRunning.subscribe(() => aiRunning.get().active || resolve(false));
  early.set(folderPath, () => {
    resolve(true);
    return choice;
  });
  const isTaken = await promise;
  end();
  early.delete(folderPath);
  return isTaken;
}
