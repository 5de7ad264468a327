// What a card on the board is called. Beliefs and experiments are the service's own words, and said as people read them; what
// somebody has seen or decided stands as they wrote it.
import { type BoardItem, titleOf } from '../model/board-items.ts';
import { say } from '../words/say.ts';

export function saidTitleOf(item: BoardItem): string {
  const isWrittenByService = 'statement' in item || 'status' in item;
  return isWrittenByService ? say(titleOf(item)) : titleOf(item);
}
