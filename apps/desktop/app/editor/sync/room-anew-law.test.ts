/*
 * Plays seeded stories of two people who change one sheet apart, and checks what `RoomText` makes
 * of both when its first answer comes from a room that already holds the other's text. Updates go
 * straight into the room's document, so both sides can be compared at once.
 */
import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { loadSheetMerging } from '#shared/page/merging/merge-pages.ts';
import { sheetStory } from '#shared/page/merging/test-sheet-stories.ts';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { randomFrom, seedsToPlay, toldAgainBy } from '../../../../../scripts/seeded-random.ts';
import { RoomText } from './room-text.ts';

// `seedContent` has to come before `updateContent`: it sets the base from which both changes are
// told apart, which would otherwise be the empty text. `now` starts as `mine` because `changed` is
// only called when the merged page differs from that.
test('whoever has changed a sheet before they reach the room finds each value once and under its heading, with what others have changed', async () => {
  await loadSheetMerging('<table');
  for (const seed of seedsToPlay(200)) {
    const { base, mine, theirs, problemsOf } = sheetStory(randomFrom(seed));
    const room = new Y.Doc();
    room.getText(SHARED_TEXT).insert(0, theirs);
    let now = mine;
    const text = new RoomText({
      send: (update) => Y.applyUpdate(room, update),
      isSending: () => false,
      changed: (next) => {
        now = next;
      },
    });
    text.open();
    text.seedContent(base);
    text.updateContent(mine);
    text.applyRoomState(Y.encodeStateAsUpdate(room));
    expect(room.getText(SHARED_TEXT).toString()).toBe(now);
    expect(problemsOf(now), toldAgainBy(seed)).toEqual([]);
    text.close();
  }
});
