/*
 * Plays the service to a sync client over a socket that merely notes what is sent, so that each
 * answer, confirmation and loss of the line comes when a test wants it. A test sets up a client,
 * joins a room and hands it the state of a Yjs document that stands for the service. What the
 * client sends is put into that document by hand, and the two texts are compared. Timers are fake,
 * while the time that showing a change takes is read from a clock of its own.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import * as Y from 'yjs';
import { SHARED_TEXT } from '#shared/service/sync-events.ts';
import { createSyncClient, type SyncHandlers } from './sync-client.ts';
import type { SyncSocket } from './sync-socket.ts';

const room = { pageId: 'p' };
const PAGE = '<p>One apple</p><p>Two pears</p>';

/**
 * Builds a connected pair of client and fake socket, but leaves the line down: `connected` is
 * false until a test calls `socket.connect()`. Whatever is done before that call is therefore work
 * without a connection.
 */
function setUp(handlers: SyncHandlers = {}) {
  const hearers = new Map<string, ((payload?: unknown) => void)[]>();
  const sent: [string, ...unknown[]][] = [];
  const tell = (event: string, payload?: unknown) => {
    for (const hear of [...(hearers.get(event) ?? [])]) hear(payload);
  };
  const socket = {
    connected: false,
    on: (event: string, hear: (payload?: unknown) => void) => {
      hearers.set(event, [...(hearers.get(event) ?? []), hear]);
    },
    off: (event: string, hear: (payload?: unknown) => void) => {
      hearers.set(
        event,
        (hearers.get(event) ?? []).filter((one) => one !== hear),
      );
    },
    // Keeps the whole message, with the callback that the client passes as the third part of a
    // `yjs:update`. A change counts as stored when a test calls that callback, and stays
    // unconfirmed otherwise.
    emit: (...message: [string, ...unknown[]]) => void sent.push(message),
    connect() {
      socket.connected = true;
      tell('connect');
    },
    disconnect() {
      // `kickSync` disconnects a socket that is down already before it connects it again. Without
      // this check the client would hear of a second loss and drop its room once more.
      if (!socket.connected) return;
      socket.connected = false;
      tell('disconnect', 'transport close');
    },
  };
  const shown: [string, boolean][] = [];
  // Stands still unless a handler moves it. The client measures with it how long a change took to
  // show; timeouts run on Vitest’s fake timers instead, so the two must be advanced separately.
  const clock = { now: 0 };
  const client = createSyncClient(
    () => socket as unknown as SyncSocket,
    () => clock.now,
  );
  // Handlers of a test come last and replace the one here. A test with its own
  // `onRemoteContentChange` has to fill `shown` itself.
  client.connectSync({
    onRemoteContentChange: (text, fromReconcile) => shown.push([text, fromReconcile]),
    ...handlers,
  });
  const events = () => sent.map(([event]) => event);
  return { client, socket, sent, events, shown, tell, clock };
}

/** A document of the service. */
function document(text: string): {
  sync(pageId?: string): object;
  write(text: string): object;
  text(): string;
  take(update: unknown): void;
} {
  const doc = new Y.Doc();
  const shared = doc.getText(SHARED_TEXT);
  shared.insert(0, text);
  return {
    // The full state, as a room answers a join. Each call of `document` makes a new Yjs document,
    // so two of them with the same text share no history: that is how a room that begins anew is
    // played.
    sync: (pageId = 'p') => ({ pageId, update: Y.encodeStateAsUpdate(doc).toBase64() }),
    write(more) {
      // The state vector from before the insertion leaves just the new words in the update, as
      // when one change comes in from somebody else.
      const before = Y.encodeStateVector(doc);
      shared.insert(shared.length, more);
      return { pageId: 'p', update: Y.encodeStateAsUpdate(doc, before).toBase64() };
    },
    text: () => shared.toString(),
    take: (update) => Y.applyUpdate(doc, Uint8Array.fromBase64((update as { update: string }).update)),
  };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('what was written before the room answered is put on what it holds, and sent then', () => {
  const { client, socket, sent, shown, tell } = setUp();
  client.joinPageRoom(room);
  client.seedContent(PAGE);
  client.updateContent(PAGE.replace('One', 'One red'));
  socket.connect();
  // Seeding and typing happened without a line, and nothing of it was queued on the socket. It
  // goes out in one update once `yjs:sync` has come, which is `sent[1]` below.
  expect(sent).toEqual([['page:join', room]]);
  const service = document(PAGE.replace('pears', 'ripe pears'));
  tell('yjs:sync', service.sync());
  expect(shown).toEqual([['<p>One red apple</p><p>Two ripe pears</p>', true]]);
  service.take(sent[1]![1]);
  expect(service.text()).toBe(shown[0]![0]);
});

test('whoever has gone to a paragraph before the room answered is seen there, and again after a loss of the line', () => {
  const { client, socket, sent, tell } = setUp({ getCursor: () => ({ elementId: 'a' }) });
  client.joinPageRoom(room);
  // Nothing goes out here, because no room is joined on a live connection yet. The place told
  // after the answer comes from `getCursor`, which is asked at every `yjs:sync` that is taken in.
  client.updatePresence({ elementId: 'a' });
  const told = () => sent.filter(([event]) => event === 'presence:set').map(([, at]) => at);
  for (const times of [1, 2]) {
    socket.connect();
    // Joining alone doesn’t tell the place: in the first round the count is still 0 here and 1
    // after the answer, in the second 1 and then 2.
    expect(told()).toHaveLength(times - 1);
    tell('yjs:sync', document(PAGE).sync());
    expect(told()).toHaveLength(times);
    socket.disconnect();
    vi.advanceTimersByTime(1000);
  }
  expect(told()[1]).toEqual({ cursor: { elementId: 'a' } });
});

test('a room that holds nothing is filled from here; one that nobody has said anything about wins', () => {
  const one = setUp();
  one.socket.connect();
  one.client.joinPageRoom(room);
  one.client.seedContent(PAGE);
  const empty = document('');
  one.tell('yjs:sync', empty.sync());
  empty.take(one.sent[1]![1]);
  // The window showed this text already, so filling the room must not bring it back as a change
  // from others.
  expect([empty.text(), one.shown]).toEqual([PAGE, []]);

  const other = setUp();
  other.socket.connect();
  other.client.joinPageRoom(room);
  other.tell('yjs:sync', document(PAGE).sync());
  expect([other.shown, other.events()]).toEqual([[[PAGE, true]], ['page:join']]);
  // An empty seed that comes late must not be taken for the person having cleared the page, or the
  // room would lose its text.
  other.client.seedContent('');
  expect(other.events()).toEqual(['page:join']);
});

test('a room that stays silent is asked three times in all', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { client, socket, events } = setUp();
  socket.connect();
  client.joinPageRoom(room);
  // The watchdog looks every five seconds: joins go out at 0, 5 and 10 seconds, and at 15 the
  // client warns and gives up. The rest of the minute shows that no further join follows.
  vi.advanceTimersByTime(60_000);
  expect(events()).toEqual(['page:join', 'page:join', 'page:join']);
  expect(warn).toHaveBeenCalledOnce();
  warn.mockRestore();
});

test('only the answer to the newest join counts, and only for the page that is open', () => {
  const { client, socket, shown, tell } = setUp();
  socket.connect();
  client.joinPageRoom(room);
  client.joinPageRoom({ pageId: 'other' });
  client.joinPageRoom(room);
  // Two joins for `p` are in flight, and one for `other`. This answer uses up the older of the
  // two; as one is left, it is ignored. The next answer for `p` finds none left behind it and is
  // taken.
  tell('yjs:sync', document('first').sync());
  tell('yjs:sync', document('other').sync('other'));
  tell('yjs:update', { pageId: 'other', update: 'AAA=' });
  expect(shown).toEqual([]);
  tell('yjs:sync', document('second').sync());
  expect(shown).toEqual([['second', true]]);
});

test('what can’t be read is passed over, and the next answer is taken', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { client, socket, shown, tell } = setUp();
  socket.connect();
  client.joinPageRoom(room);
  // These fail at different points: some can’t be turned into bytes, while others can but are no
  // Yjs state. The latter use up the join in flight, so the good answer below also shows that one
  // is taken when no join is left on the list.
  for (const update of ['§', 'AQ==', null]) tell('yjs:sync', { update });
  tell('yjs:update', { update: '§' });
  expect(shown).toEqual([]);
  tell('yjs:sync', document(PAGE).sync());
  expect(shown).toEqual([[PAGE, true]]);
  warn.mockRestore();
});

test('a dropped socket is connected at once, but not twice within a second', () => {
  const { client, socket } = setUp();
  expect(client.kickSync('test', 5000)).toBe(true);
  // Refused because the socket is connected, not because of the time: four seconds have passed
  // since the last kick.
  expect(client.kickSync('test', 9000)).toBe(false);
  socket.disconnect();
  // The last kick that went through was at 5000. At 5999 only 999 ms have passed, at 6001 it is
  // 1001, which is past the limit of 1000. Refused kicks don’t start the second again.
  expect(client.kickSync('test', 5999)).toBe(false);
  expect(client.kickSync('test', 6001)).toBe(true);
  expect(socket.connected).toBe(true);
});

test('the person’s text is put on the room’s, and replaces it only when that is allowed', () => {
  const { client, socket, tell } = setUp();
  socket.connect();
  client.joinPageRoom(room);
  // The room hasn’t answered yet, so there is no text to put anything on.
  expect(client.reapplyOnRoom('a', 'b', 'c')).toBe('none');
  tell('yjs:sync', document(PAGE).sync());
  // Nothing to do in two ways: here the room holds the wanted text already, and in the next line
  // the person has changed nothing since the base.
  expect(client.reapplyOnRoom('x', PAGE, PAGE)).toBe('none');
  expect(client.reapplyOnRoom('x', 'x', PAGE)).toBe('none');
  // With no base nobody can tell what the person changed, so the wanted text could only replace
  // the room’s. The last argument forbids that here; left out, it allows it, as the `replaced`
  // below shows.
  expect(client.reapplyOnRoom(null, 'new', PAGE, false)).toBe('dropped');
  expect(client.reapplyOnRoom('<p>One apple</p>', '<p>One red apple</p>', PAGE)).toBe('rebased');
  expect(client.reapplyOnRoom(null, 'new', PAGE)).toBe('replaced');
  // So much was pasted that nobody could compare it word by word.
  const long = (first: string, name: string) =>
    `<p>${first} ${Array.from({ length: 3100 }, (_, at) => `${name}${at}`).join(' ')}</p>${PAGE}`;
  // The person replaced the long paragraph and changed the pears, while the room changed the
  // apple. The changes lie in different places, so they must be put together even though replacing
  // is forbidden.
  const wanted = long('My', 'new').replace('Two pears', 'Two plums');
  const theirs = long('A', 'old').replace('One apple', 'No apple');
  expect(client.reapplyOnRoom(long('A', 'old'), wanted, theirs, false)).toBe('rebased');
});

test('a save made from an older text keeps what others have written since', () => {
  const { client, socket, sent, tell } = setUp();
  socket.connect();
  client.joinPageRoom(room);
  const service = document(PAGE);
  tell('yjs:sync', service.sync());
  tell('yjs:update', service.write('<p>Three plums</p>'));
  // The second argument says that this save was made from the page without the plums. Compared
  // with the newest text instead, it would look as if the person had deleted them.
  client.updateContent(PAGE.replace('One', 'No'), PAGE);
  service.take(sent.at(-1)![1]);
  expect(service.text()).toBe('<p>No apple</p><p>Two pears</p><p>Three plums</p>');
});

test('a page that takes long to show takes others’ changes in larger steps', () => {
  const { client, socket, shown, tell, clock } = setUp({
    onRemoteContentChange(text, fromReconcile) {
      shown.push([text, fromReconcile]);
      // Showing `a` ends at 100, `b` at 200 and `c` at 300. From `c` on two long takings in a row
      // are known, so the next may begin at 300 + 100 / (1/4) = 700.
      clock.now += 100;
    },
  });
  socket.connect();
  client.joinPageRoom(room);
  const service = document('a');
  tell('yjs:sync', service.sync());
  for (const letter of 'bcde') tell('yjs:update', service.write(letter));
  // Typed while `d` and `e` wait for the 400 ms to pass. Both are then taken in one step, and the
  // `+` has to survive it.
  client.updateContent('+abc');
  vi.advanceTimersByTime(400);
  expect(shown.map(([text]) => text)).toEqual(['a', 'ab', 'abc', '+abcde']);
});

test('one change that took long to show holds up none of those behind it', () => {
  const { client, socket, shown, tell, clock } = setUp({
    onRemoteContentChange(text, fromReconcile) {
      shown.push([text, fromReconcile]);
      // The wait follows from the shorter of the last two takings. After `ab` that is min(2000, 0)
      // = 0, after `abc` min(1, 2000) = 1, both below the 16 ms that count as long. So no timer
      // has to run in this test.
      clock.now += text === 'ab' ? 2000 : 1;
    },
  });
  socket.connect();
  client.joinPageRoom(room);
  const service = document('a');
  tell('yjs:sync', service.sync());
  for (const letter of 'bcd') tell('yjs:update', service.write(letter));
  expect(shown.map(([text]) => text)).toEqual(['a', 'ab', 'abc', 'abcd']);
});

test('the room keeps a page once it has stored every change of it', async () => {
  const { client, socket, sent, tell } = setUp();
  expect(await client.keptByRoom()).toBe('no-room');
  socket.connect();
  client.joinPageRoom(room);
  // Asked before the room has answered, so it waits. The answer settles it as stored, since
  // nothing was sent that would need confirming.
  const first = client.keptByRoom();
  tell('yjs:sync', document(PAGE).sync());
  expect([await first, client.textInRoom()]).toEqual(['stored', PAGE]);

  // The first of them couldn't be written, and went to the file with the next.
  client.updateContent(`${PAGE}!`);
  client.updateContent(`${PAGE}!?`);
  const stored = client.keptByRoom();
  // Takes the callback of the second update. Confirming number 2 sets the count of stored changes
  // to 2 of 2, although number 1 was never confirmed by itself.
  const [, , confirm] = sent.at(-1) as [string, object, () => void];
  confirm();
  expect(await stored).toBe('stored');

  client.updateContent(`${PAGE}!!`);
  const cutOff = client.keptByRoom();
  socket.disconnect();
  // The last change was sent but not confirmed, so the text known to be in the room is still the
  // one before it.
  expect([await cutOff, client.textInRoom()]).toEqual(['unreachable', `${PAGE}!?`]);
});

test('the room keeps the last words of a page that was left for another', async () => {
  const { client, socket, sent, tell } = setUp();
  socket.connect();
  client.joinPageRoom(room);
  tell('yjs:sync', document(PAGE).sync());
  client.updateContent(`${PAGE}!`);
  const [, , confirm] = sent.at(-1) as [string, object, () => void];
  const last = client.keptByRoom();
  client.joinPageRoom({ pageId: 'q' });
  // Asked about `q`, whose room hasn’t answered. Leaving it settles this as `no-room`, whereas the
  // question about `p` goes on waiting, because that page’s change was sent to a room that had
  // answered.
  const tooEarly = client.keptByRoom();
  client.leavePageRoom();
  expect(await tooEarly).toBe('no-room');
  confirm();
  expect(await last).toBe('stored');
});

test('a page that is renamed keeps every word once, also those typed on the way', async () => {
  const { client, socket, sent, tell } = setUp();
  const service = document(PAGE);
  const deliver = () => {
    // Empties the list while it confirms, so that the next call delivers just what came after, and
    // the check on `sent` below begins from nothing.
    for (const [event, update, stored] of sent.splice(0)) {
      if (event !== 'yjs:update') continue;
      service.take(update);
      (stored as () => void)();
    }
  };
  socket.connect();
  client.joinPageRoom(room);
  client.seedContent(PAGE);
  tell('yjs:sync', service.sync());
  client.updateContent(PAGE.replace('apple', 'apple and'));
  deliver();

  client.followPageRoom({ pageId: 'q' });
  client.updateContent(PAGE.replace('apple', 'apple and a'));
  // Following sends no `page:leave`, and the words typed meanwhile are held back until the room
  // answers under the new id.
  expect(sent).toEqual([['page:join', { pageId: 'q' }]]);
  client.updateContent(PAGE.replace('apple', 'apple and a plum'));
  service.write('<p>Nuts</p>');
  tell('yjs:sync', service.sync('q'));
  deliver();
  expect(service.text()).toBe('<p>One apple and a plum</p><p>Two pears</p><p>Nuts</p>');
  expect(await client.keptByRoom()).toBe('stored');
});

test('a save that waits while the page gets another id is the room’s too, and never goes past it', async () => {
  const { client, socket, sent, tell } = setUp();
  const service = document(PAGE);
  socket.connect();
  client.joinPageRoom(room);
  tell('yjs:sync', service.sync());
  socket.disconnect();
  client.updateContent(`${PAGE}!`);
  socket.connect();
  // Nobody answers under the old id any more.
  const kept = vi.fn();
  void client.keptByRoom().then(kept);
  // A rename belongs to the same visit of the page, so the waiting save now looks at the new room.
  // Had the page been left instead, it would have settled as `no-room`.
  client.followPageRoom({ pageId: 'q' });
  await vi.advanceTimersByTimeAsync(100);
  expect(kept).not.toHaveBeenCalled();
  tell('yjs:sync', service.sync('q'));
  const [, update, stored] = sent.at(-1) as [string, object, () => void];
  service.take(update);
  stored();
  await vi.advanceTimersByTimeAsync(0);
  expect([service.text(), kept.mock.calls]).toEqual([`${PAGE}!`, [['stored']]]);
});

test('what was saved before the room could be reached stands there once', async () => {
  const saving = Promise.withResolvers<void>();
  const saved = [PAGE];
  const { client, socket, sent, events, tell } = setUp({
    getSaving: () => saving.promise,
    getSavedTexts: () => saved,
  });
  client.joinPageRoom(room);
  client.seedContent(PAGE);
  const typed = (words: string) => PAGE.replace('apple', `apple${words}`);
  client.updateContent(typed(' and a pl'));
  // This window has never had a connection, so the page is saved by itself. Once a connection has
  // been there, the answer would be `unreachable`.
  expect(await client.keptByRoom()).toBe('no-room');
  socket.connect();
  client.updateContent(typed(' and a plum'));
  // The room would not know yet what is on its way to the file.
  expect(events()).toEqual([]);
  // The text is listed before the saving settles, because the join goes out right after that. From
  // the listed text the client can tell that the room has ` and a pl` already, and that just `um`
  // is missing.
  saved.push(typed(' and a pl'));
  saving.resolve();
  await vi.advanceTimersByTimeAsync(0);
  expect(events()).toEqual(['page:join']);
  const service = document(typed(' and a pl'));
  service.write('<p>Nuts</p>');
  tell('yjs:sync', service.sync());
  service.take(sent.at(-1)![1]);
  expect(service.text()).toBe(`${typed(' and a plum')}<p>Nuts</p>`);
});

test.each(['a file that was never reached', 'a room that begins anew'])(
  'who rewrote a line that others have rewritten meanwhile keeps their words beside them: %s',
  (where) => {
    const mine = PAGE.replace('One apple', 'Figs');
    const { client, socket, sent, tell } = setUp({ getSavedTexts: () => [PAGE, mine] });
    client.joinPageRoom(room);
    client.seedContent(PAGE);
    if (where === 'a room that begins anew') {
      socket.connect();
      tell('yjs:sync', document(PAGE).sync());
      // This update goes out but is neither confirmed nor put into any document, so the room that
      // begins anew knows nothing of it.
      client.updateContent(mine);
      socket.disconnect();
    } else client.updateContent(mine);
    socket.connect();
    const service = document(PAGE.replace('One apple', 'Plums'));
    tell('yjs:sync', service.sync());
    service.take(sent.at(-1)![1]);
    // Both rewrote the same words, so neither version may win: `Plums` of the room stays, and
    // `Figs` is put beside it.
    expect(service.text()).toBe(PAGE.replace('One apple', 'Plums Figs'));
  },
);

test('the operators’ dashboard hears what has gone wrong while it is open', () => {
  const { client, socket, events, tell } = setUp();
  const onNudge = vi.fn();
  const onConnectionChange = vi.fn();
  client.joinSysAdminDashboard({ onNudge, onConnectionChange });
  socket.connect();
  tell('sys-admin:nudge', { kind: 'gossip' });
  tell('sys-admin:nudge', { kind: 'alert', ts: 7 });
  client.leaveSysAdminDashboard();
  tell('sys-admin:nudge', { kind: 'error' });
  expect(onNudge.mock.calls).toEqual([[{ kind: 'alert', ts: 7 }]]);
  // The first `false` is told on joining the dashboard without a line, the `true` on connecting.
  // Leaving the dashboard tells nothing more.
  expect(onConnectionChange.mock.calls).toEqual([[false], [true]]);
  expect(events()).toEqual(['sys-admin:join', 'sys-admin:leave']);
});

// The file may hold them, too: only the answer was lost.
test.each([
  ['', ''],
  ['', ' and a fig'],
  [' and a plum', ''],
  [' and a plum', ' and a fig'],
])(
  'what was typed into a line that was lost already is kept by a room that begins anew with "%s"',
  (inFile, later) => {
    const { client, socket, sent, tell } = setUp();
    const typed = (words: string) => PAGE.replace('apple', `apple${words}`);
    socket.connect();
    client.joinPageRoom(room);
    client.seedContent(PAGE);
    tell('yjs:sync', document(PAGE).sync());
    client.updateContent(typed(' and a plum'));
    // The change before this was sent without being confirmed. The client can’t know whether it
    // was stored, and both cases are played through `inFile`.
    socket.disconnect();
    if (later) client.updateContent(typed(` and a plum${later}`));
    socket.connect();
    const anew = document(typed(inFile));
    // Leaves out what went to the old room. With ` and a plum` in the file and ` and a fig` typed
    // later, the new room must be sent the fig alone; with an empty file it needs both.
    const before = sent.length;
    tell('yjs:sync', anew.sync());
    for (const [event, update] of sent.slice(before)) if (event === 'yjs:update') anew.take(update);
    expect(anew.text()).toBe(typed(` and a plum${later}`));
  },
);

test('a page whose line was cut before its room had answered waits for the room, and isn’t saved beside it', async () => {
  const { client, socket } = setUp();
  socket.connect();
  client.joinPageRoom(room);
  socket.disconnect();
  // The line has been there once and is expected back, so the page isn’t free to be saved by
  // itself, even though its room never told what it holds.
  expect(await client.keptByRoom()).toBe('unreachable');
  // A service without rooms never answers.
  const late = setUp();
  late.client.joinPageRoom(room);
  expect(await late.client.keptByRoom()).toBe('no-room');
});
