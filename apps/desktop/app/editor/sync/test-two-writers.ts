// For tests: the windows of two people who write in one page, without a screen, and the service between them.
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { RoomText } from './room-text.ts';

/** Two people who have this page open. What they do reaches each other with the next `exchange`. */
export function twoWriters(page: string) {
  const doc = new Y.Doc();
  doc.getText(SHARED_TEXT).insert(0, page);
  const sent: Uint8Array[][] = [[], []];
  const shown = ['', ''];
  const people = sent.map((out, who) => {
    const text = new RoomText({
      send: (update) => out.push(update),
      isSending: () => out.length > 0,
      changed: (now) => {
        shown[who] = now;
      },
    });
    text.open();
    text.seedContent(page);
    text.applyRoomState(Y.encodeStateAsUpdate(doc));
    return text;
  }) as [RoomText, RoomText];
  const write = (who: 0 | 1, next: string) => people[who].updateContent((shown[who] = next));
  const exchange = () => {
    while (sent.some((out) => out.length)) {
      const [ada, ben] = sent.map((out) => [...out]) as [Uint8Array[], Uint8Array[]];
      for (const update of [...ada, ...ben]) Y.applyUpdate(doc, update);
      if (ben.length) people[0].applyUpdate(ben);
      if (ada.length) people[1].applyUpdate(ada);
      // Until the service has them, they count as being sent.
      sent[0]!.splice(0, ada.length);
      sent[1]!.splice(0, ben.length);
    }
  };
  const shared = () => doc.getText(SHARED_TEXT).toString();
  return { doc, people, shared, sent, shown, write, exchange };
}
