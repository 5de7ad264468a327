import { withoutAskingSheet } from '../sheet/sheet-store.ts';
import { interceptAsk } from './intercept.ts';

/** Opens the sheet of what goes without asking; words that read as a rule wait there for the person's yes. */
export function sayWithoutAsking(said = ''): void {
  const isTaken = said !== '' && interceptAsk({ threadKey: 'self', kind: 'search', text: said });
  if (!isTaken) withoutAskingSheet.open(null);
}
