// Saving as a system: someone types, saves fail or answer late, other programs change the file, the page moves,
// windows close, the person signs out, the program is killed. At the end every word is in the file, in a draft, or in a
// version that was replaced knowingly.
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest';
import { mergePages } from '#shared/page/merging/merge-pages.ts';
import { type DraftEntry, type DraftShelf, placeOf } from '../../../drive/files/drafts/draft-shelf.ts';
import type { LivePage } from '../live-page.ts';

/**
 * Where each world begins. A test that moves the file changes world.path, and this stays the old
 * place.
 */
const PATH = '~local/plan.html';
/**
 * Blocks are numbered from 0, so the random test picks from 0 to 7.
 */
const BLOCKS = 8;

// Translating the shell's modules for the first time is no part of any test.
beforeAll(async () => void (await loadModules()), 180_000);
// Time stands still from here on unless pass or settled moves it, so a test that awaits something
// with a timer in it has to go through one of them.
beforeEach(() => {
  vi.useFakeTimers({ now: 1_000_000 });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

describe('a page that is typed in', () => {
  it('is saved once, two seconds after the last change, and is a draft from the first', async () => {
    const world = newWorld(1);
    const window = await openWindow(world);
    window.type('one');
    await pass(0);
    expect(draftOf(world)).toContain('one');
    await pass(1500);
    window.type('two');
    await pass(1900);
    // By now 3.4 seconds have passed since the first word but 1.9 since the second. The wait
    // starts again with each change, so nothing is written before another 0.1 seconds are over.
    expect(world.file).not.toContain('one');
    await pass(200);
    expect(world.file).toContain('one');
    expect(world.file).toContain('two');
    expect(world.writes).toBe(1);
    expect(world.drafts.size).toBe(0);
    expect(window.status()).toBe('saved');
  });

  it('stays unsaved when more was typed while the write was on its way', async () => {
    const world = newWorld(1);
    const window = await openWindow(world);
    window.type('one');
    // A slow write lands 900 ms after it was sent. It leaves at 2000 ms, "two" is typed at 2100
    // ms, and the check at 3200 ms finds the first word alone in the file.
    world.weather = 'slow';
    await pass(2100);
    window.type('two');
    await pass(1100);
    expect(world.file).toContain('one');
    expect(draftOf(world)).toContain('two');
    await pass(10_000);
    expect(world.file).toContain('two');
    expect(world.drafts.size).toBe(0);
  });

  it('goes on where its file has been moved to, with what that says by now', async () => {
    const world = newWorld(1);
    const window = await openWindow(world);
    world.path = '~local/Team/plan.html';
    // This also makes the window's revision stale. The service answers the write to the old path
    // with a 409 that names the new path, which is how the window learns of the move.
    world.change(5, 'theirs');
    window.type('one');
    await pass(2200);
    expect(window.page.filePath).toBe(world.path);
    expect(wordsIn(world.file)).toEqual(['one', 'theirs']);
    // The old path was tried once, and what followed went to the new one.
    expect(world.strays).toEqual([PATH]);
  });

  it('waits for a service that cannot be reached, and says so', async () => {
    const world = newWorld(1);
    const window = await openWindow(world);
    world.weather = 'down';
    window.type('one');
    await pass(2100);
    expect(window.status()).toBe('retrying');
    world.weather = 'fine';
    // Tries at once instead of sitting out the first wait of two seconds.
    window.modules.retry.kickRetryQueue();
    await pass(10);
    expect(world.file).toContain('one');
    expect(window.status()).toBe('saved');
  });

  it('never takes its own write, whose answer was lost, for another program', async () => {
    const world = newWorld(1);
    const window = await openWindow(world);
    // The file takes the write and the answer is lost, so the revision that the window knows is
    // out of date through its own doing.
    world.weather = 'answers lost';
    window.type('one');
    await pass(2100);
    window.type('two');
    await pass(2100);
    window.type('three');
    world.weather = 'fine';
    // The waits between tries add up to 112 seconds (2, 5, 15, 30 and 60), so each of them fits in
    // here.
    await pass(120_000);
    expect(wordsIn(world.file).sort()).toEqual(['one', 'three', 'two']);
    expect(world.questions).toBe(0);
  });

  it('takes in what another program wrote, and asks when both changed the same words', async () => {
    const world = newWorld(1);
    const window = await openWindow(world);
    window.type('mine', 1);
    world.change(5, 'theirs');
    await pass(2100);
    expect(wordsIn(world.file)).toEqual(['mine', 'theirs']);
    // The merged text has to reach the page as well as the file, or the next save would undo the
    // other program's word.
    expect(window.page.text()).toBe(world.file);

    world.replaceBlock(2, 'w:rewritten');
    window.replaceBlock(2, 'w:otherwise');
    // The question stays unanswered, so the file keeps the other program's words and the draft
    // keeps the person's.
    world.answer = 'keep asking';
    await pass(2100);
    expect(world.questions).toBe(1);
    expect(world.file).toContain('rewritten');
    expect(draftOf(world)).toContain('otherwise');
  });

  it('is tried again when what brings it together with another program’s words can’t be had yet', async () => {
    const world = newWorld(1);
    const window = await openWindow(world);
    // Only the first attempt to merge fails. It must count like a lost connection: the file stays
    // as it is and the save waits for another try.
    vi.spyOn(window.page, 'merging').mockRejectedValueOnce(new TypeError('Failed to fetch'));
    window.type('mine', 1);
    world.change(5, 'theirs');
    await pass(2100);
    expect([window.status(), wordsIn(world.file)]).toEqual(['retrying', ['theirs']]);
    window.type('more', 2);
    expect(draftOf(world)).toContain('mine');
    await pass(2100);
    expect(wordsIn(world.file)).toEqual(['mine', 'more', 'theirs']);
    expect(world.questions).toBe(0);
  });

  it('asks when both changed the same words while the service could not be reached', async () => {
    const world = newWorld(1);
    const window = await openWindow(world);
    world.weather = 'down';
    window.replaceBlock(2, 'w:mine');
    // The save fails at 2000 ms. The other program then changes the same block before the retry at
    // about 4000 ms, which therefore meets a conflict.
    await pass(3000);
    world.replaceBlock(2, 'w:theirs');
    world.answer = 'keep asking';
    world.weather = 'fine';
    await pass(10_000);
    expect([wordsIn(world.file), world.questions]).toEqual([['theirs'], 1]);
    expect(draftOf(world)).toContain('w:mine');
  });

  it('leaves alone what was given back in another window after both had changed the same words', async () => {
    const world = newWorld(1);
    const first = await openWindow(world);
    world.weather = 'down';
    first.replaceBlock(2, 'w:mine');
    await pass(3000);
    world.replaceBlock(2, 'w:theirs');
    world.answer = 'keep asking';
    world.weather = 'fine';
    await pass(10_000);
    expect(wordsIn(world.file)).toEqual(['theirs']);
    // Stands for another window that answered the question by giving the words back. This window
    // must take them as they are in the file and add its later word, not bring up the old conflict
    // again.
    world.file = world.file.replace('w:theirs', 'w:mine');
    first.type('later', 5);
    await pass(10_000);
    expect(wordsIn(world.file)).toEqual(['mine', 'later']);
  });

  it('keeps what was shortened while the service could not be reached, between changes of others', async () => {
    const world = newWorld(1);
    const window = await openWindow(world);
    world.weather = 'down';
    window.replaceBlock(3, 'w:short');
    await pass(3000);
    world.change(1, 'theirs');
    world.change(6, 'too');
    world.weather = 'fine';
    await pass(10_000);
    // Words come in the order of the blocks: 1, 3 and 6. The shortened block replaces its old text
    // without touching its neighbours.
    expect([wordsIn(world.file), world.questions]).toEqual([['theirs', 'short', 'too'], 0]);
  });

  it('leaves what another program wrote among its versions when it takes the place of that', async () => {
    const world = newWorld(1);
    const window = await openWindow(world);
    world.replaceBlock(2, 'w:theirs');
    window.replaceBlock(2, 'w:mine');
    await pass(10_000);
    // The person's words take the place of the others', so the write has to ask the service to
    // keep the replaced text as a version.
    expect([wordsIn(world.file), wordsIn(world.versions.join())]).toEqual([['mine'], ['theirs']]);
  });

  it('is not asked about in another window while it is still written in here', async () => {
    const world = newWorld(1);
    const first = await openWindow(world);
    first.type('mine', 1);
    await pass(0);
    // The first window still holds the lock of its draft, so opening the second one brings up no
    // question about it.
    (await openWindow(world)).type('too', 5);
    await pass(2100);
    expect([world.questions, wordsIn(world.file)]).toEqual([0, ['mine', 'too']]);
  });

  it('is asked about in another window once it was left, though this one still tries to save it', async () => {
    const world = newWorld(1);
    const first = await openWindow(world);
    world.weather = 'down';
    first.type('mine', 1);
    await settled(first.close());
    // Gives up the lock on the draft while the retry goes on. That is what lets the next window
    // ask about it.
    first.modules.holder.letDraftGo(first.page);
    await pass(10_000);
    world.weather = 'fine';
    await openWindow(world);
    expect([world.questions, wordsIn(world.file)]).toEqual([1, ['mine']]);
  });

  it('that was left is tried no more once its words were let go in another window', async () => {
    const world = newWorld(1);
    const first = await openWindow(world);
    world.weather = 'down';
    first.type('mine', 1);
    await settled(first.close());
    first.modules.drafts.clearDraft(PATH);
    world.weather = 'fine';
    // Longer than all waits between tries together, so a retry that ignored the cleared draft
    // would have written by now.
    await pass(200_000);
    expect(wordsIn(world.file)).toEqual([]);
  });

  it('is given back with what two windows have typed in it, though one of them has saved since', async () => {
    const world = newWorld(1);
    const first = await openWindow(world);
    first.type('mine', 1);
    await pass(600);
    // The browser has put this one to sleep, and ends it one day.
    first.modules.autosave.cancelAutosave();
    const second = await openWindow(world);
    second.type('too', 5);
    await pass(2100);
    // The first window's draft lies on the shelf unsaved, but its lock still stands. No question
    // comes, and the second window's save must leave that draft alone.
    expect([world.questions, wordsIn(world.file)]).toEqual([0, ['too']]);
    second.type('last', 6);
    await pass(0);
    killProgram();
    await openWindow(world);
    // With the program killed both locks are gone, so the drafts of both windows are offered, one
    // question for each.
    expect([world.questions, wordsIn(world.file)]).toEqual([2, ['mine', 'too', 'last']]);
    expect(world.drafts.size).toBe(0);
  });

  it('is given back after a crash beside what another program has written since', async () => {
    const world = newWorld(1);
    (await openWindow(world)).type('mine', 1);
    await pass(0);
    killProgram();
    world.change(5, 'theirs');
    world.change(1, 'too');
    await openWindow(world);
    // Both additions to block 1 are kept, the one from the draft first, and block 5 comes after
    // them.
    expect(wordsIn(world.file)).toEqual(['mine', 'too', 'theirs']);
  });

  // The columns are the block that changes while the question stands, how many questions come up,
  // and the words in the file at the end. A change in block 5 merges without a further question.
  // One in block 1 meets the draft's own words, so the person is asked again.
  it.each([
    ['other words', 5, 1, ['mine', 'theirs']],
    ['the same words', 1, 2, ['mine']],
  ])('is given back over what is saved while the question stands: %s', async (_, block, questions, words) => {
    const world = newWorld(1);
    (await openWindow(world)).replaceBlock(1, 'w:mine');
    await pass(0);
    killProgram();
    world.whileAsked = () => world.replaceBlock(block, 'w:theirs');
    await openWindow(world);
    expect(wordsIn(world.file)).toEqual(words);
    // Where the draft wins over the other words, these must still be found among the versions.
    expect(wordsIn([world.file, ...world.versions].join())).toContain('theirs');
    expect(world.questions).toBe(questions);
  });

  it('never gets a draft that is older than its file', async () => {
    const world = newWorld(1);
    const window = await openWindow(world);
    window.type('one');
    await pass(500);
    window.type('two');
    void settled(window.modules.flush.flushPendingSave());
    await pass(6);
    // The window ended before it could tell its drafts that the page is saved.
    expect(world.file).toContain('two');
    // A saved draft is taken off the shelf, so the shelf can't show what was kept before. The
    // record of all drafts shows that "two" was stored as a draft too, not just "one".
    expect(world.draftsSeen.at(-1)).toContain('two');
  });

  it('stays a draft until its room has stored it, though somebody was typing into a cell', async () => {
    const world = newWorld(1);
    const { page, type, modules } = await openWindow(world);
    world.weather = 'down';
    type('mine');
    // Words in a cell that is still being typed in are no part of text() yet. The draft made
    // during the next 600 ms holds them as well.
    page.textWithTyped = () => `${page.text()} w:cell`;
    await pass(600);
    page.textWithTyped = () => null;
    // The room is back, and has put the page together with its own.
    page.savedEdition = page.edition;
    // The editions are equal now, but the file has taken nothing. Going by the editions alone
    // would drop a draft that is still the only stored copy.
    modules.autosave.draftNow();
    await pass(0);
    expect(draftOf(world)).toContain('mine');
  });

  it('writes a deleted file anew', async () => {
    const world = newWorld(1);
    const window = await openWindow(world);
    window.type('one');
    world.file = '';
    // While the file is gone the service refuses a write that names a revision, and a read answers
    // 404. Only a write without a revision can make the file again.
    world.gone = true;
    await pass(2100);
    expect(world.file).toContain('one');
  });

  it.each(['~local/.data/rows.html', 'a viewer'])('is never written for %s', async (who) => {
    const world = newWorld(1);
    const window = await openWindow(world);
    // The first case differs in its path and the second in the person's role. Either one is enough
    // to keep both the file and the shelf untouched.
    if (who === 'a viewer') window.page.effectiveRole = 'VIEWER';
    else window.page.filePath = who;
    window.type('one');
    await pass(10_000);
    expect([world.writes, world.drafts.size]).toEqual([0, 0]);
  });

  it('is not written while an AI run streams into it', async () => {
    const world = newWorld(1);
    const window = await openWindow(world);
    const { aiRunning, aiTarget } = window.modules.runs;
    aiRunning.set({ active: true, status: 'Writing' });
    // The run has to be active and aimed at this very path.
    aiTarget.set({ path: PATH, streaming: true });
    window.type('one');
    await pass(5000);
    expect([world.writes, world.drafts.size]).toEqual([0, 0]);
  });
});

describe('a flush', () => {
  it('writes at once, calls back when the page may be left, and keeps a draft when it fails', async () => {
    const world = newWorld(1);
    const window = await openWindow(world);
    const { flushPendingSave } = window.modules.flush;
    const afterRead = vi.fn();
    window.type('one');
    expect(await settled(flushPendingSave({ afterRead }))).toBe(true);
    expect(world.file).toContain('one');
    window.type('two');
    world.weather = 'refuses';
    expect(await settled(flushPendingSave({ readNow: true, afterRead }))).toBe(false);
    // Once for each flush: the page may also be left when the write was refused, since its words
    // are in a draft by then.
    expect(afterRead).toHaveBeenCalledTimes(2);
    expect(draftOf(world)).toContain('two');
    expect(window.status()).toBe('error');
  });

  it('stays a draft, and is tried no more, when its writer has lost the right to change it meanwhile', async () => {
    const world = newWorld(1);
    const window = await openWindow(world);
    const { setRoomKeeper } = window.modules.room;
    // A room that can't be reached counts like a lost connection, so the save waits for another
    // try until the role changes.
    const asked = vi.fn(async () => 'unreachable' as const);
    setRoomKeeper(asked);
    window.type('one');
    await pass(2100);
    expect(window.status()).toBe('retrying');
    window.page.effectiveRole = 'VIEWER';
    window.type('two');
    await pass(10_000);
    expect(window.status()).toBe('error');
    // Calls from before the refusal don't count. From here on 200 seconds pass, more than all
    // waits together, without another try.
    asked.mockClear();
    await pass(200_000);
    expect(asked).not.toHaveBeenCalled();
    expect(draftOf(world)).toContain('one w:two');
    setRoomKeeper(null);
  });

  it('refuses the stand-in of a page that is still being written', async () => {
    const world = newWorld(1);
    const window = await openWindow(world);
    // take changes the text without marking an edit, so pageEdited has to be told separately.
    window.page.take('<html><body><div data-ai-streaming-banner>Writing</div></body></html>', 'test');
    window.modules.autosave.pageEdited(window.page);
    // True means that nothing is left to save, not that something was written.
    expect(await settled(window.modules.flush.flushPendingSave())).toBe(true);
    expect(world.writes).toBe(0);
  });
});

describe('a page that was left before it was saved', () => {
  it.each(['slow', 'down'] as const)('goes along when it is moved from the list (%s)', async (weather) => {
    const world = newWorld(1);
    const window = await openWindow(world);
    window.type('one');
    world.weather = weather;
    void window.close();
    // After 10 ms a slow write is still on its way, while one without a connection has failed and
    // waits for its retry. The move has to cope with both.
    await pass(10);
    await settled(window.moveTo('~local/elsewhere.html'));
    world.weather = 'fine';
    await pass(100_000);
    await settled(window.modules.flush.flushPendingSave());
    await pass(100);
    expect(world.file).toContain('one');
    // A write to the old path that landed after the move would be listed here.
    expect(world.strays).toEqual([]);
  });

  it.each(['slow', 'down'] as const)('stays away when it is deleted from the list (%s)', async (weather) => {
    const world = newWorld(1);
    const window = await openWindow(world);
    window.type('one');
    world.weather = weather;
    void window.close();
    await pass(10);
    const removed = window.modules.follow.removing(PATH, async () => {
      world.gone = true;
      world.file = '';
      return true;
    });
    await settled(removed);
    world.weather = 'fine';
    await pass(100_000);
    await settled(window.modules.flush.flushPendingSave());
    await pass(100);
    // A late write without a revision would bring the deleted file back, so an empty file shows
    // that neither the write under way nor the retry did so.
    expect(world.file).toBe('');
  });

  it('is saved once the connection is back, though another one was asked for meanwhile', async () => {
    const world = newWorld(1);
    const window = await openWindow(world);
    window.type('one');
    world.weather = 'down';
    await settled(window.close());
    // Opening a page does the same, so the save that was waiting is dropped and the draft is all
    // that is left. The 100 seconds that follow show that nothing tries by itself.
    window.modules.retry.forgetRetry();
    world.weather = 'fine';
    await pass(100_000);
    expect(world.file).not.toContain('one');
    window.modules.flush.saveAgain();
    await pass(10);
    expect(world.file).toContain('one');
    expect(window.modules.drafts.listDrafts()).toEqual([]);
  });

  it('counts for whoever reads it, and for nobody else', async () => {
    const world = newWorld(1);
    const window = await openWindow(world);
    const { flushPendingSave } = window.modules.flush;
    window.type('one');
    world.weather = 'down';
    await settled(window.close());
    // The four calls differ in whom they answer for: a folder that holds the page, all pages,
    // another file, and the open page, of which there is none here. Just the first two meet the
    // unsaved words.
    expect(await settled(flushPendingSave({ of: '~local' }))).toBe(false);
    expect(await settled(flushPendingSave({ all: true }))).toBe(false);
    expect(await settled(flushPendingSave({ of: '~local/other.html' }))).toBe(true);
    expect(await settled(flushPendingSave())).toBe(true);
    world.weather = 'fine';
    expect(await settled(flushPendingSave({ of: PATH }))).toBe(true);
    expect(world.file).toContain('one');
  });

  it('holds each word once when its room had stored them without an answer', async () => {
    const world = newWorld(1);
    const window = await openWindow(world);
    const { setRoomKeeper } = window.modules.room;
    setRoomKeeper(async () => 'unreachable');
    window.type('one', 1);
    await settled(window.close());
    // The room had stored the page although its answer was lost. The file already holds "one", and
    // the merge must not add it a second time.
    world.file = window.page.text();
    world.change(1, 'theirs');
    setRoomKeeper(null);
    expect(await settled(window.modules.flush.flushPendingSave({ of: PATH }))).toBe(true);
    expect(wordsIn(world.file)).toEqual(['one', 'theirs']);
  });

  it('loses nothing to a file that was read before its room had put both together', async () => {
    const world = newWorld(1);
    const { modules, page, type } = await openWindow(world);
    let isInRoom = false;
    modules.room.setRoomKeeper(async () => (isInRoom ? 'stored' : 'no-room'));
    type('one', 1);
    world.change(1, 'theirs');
    const { veskarune } = globalThis.window;
    const read = veskarune.readFile;
    veskarune.readFile = async (path) => {
      // The file is read first, and then the room puts both together. The caller gets a text
      // without "one" although the page's saved text has it by now. Compared with that saved text,
      // "one" would look like something that others deleted.
      const before = await read(path);
      if (isInRoom) return before;
      isInRoom = true;
      const both = withWord(page.text(), 1, 'theirs');
      page.take(both, 'merge');
      page.saved = { text: both, revision: null };
      return before;
    };
    expect(await settled(modules.flush.flushPendingSave({ of: PATH }))).toBe(true);
    expect(wordsIn(page.text())).toEqual(['one', 'theirs']);
    modules.room.setRoomKeeper(null);
  });

  it('is written no more once its draft was let go', async () => {
    const world = newWorld(1);
    const window = await openWindow(world);
    window.type('one');
    world.weather = 'down';
    await settled(window.close());
    world.weather = 'fine';
    window.modules.retry.forgetRetry();
    window.modules.drafts.clearDraft(PATH);
    // Nothing counts as unsaved once the draft is gone, so the flush succeeds without a write,
    // even with the connection back.
    expect(await settled(window.modules.flush.flushPendingSave({ of: PATH }))).toBe(true);
    expect(world.file).not.toContain('one');
  });
});

it('loses no word, whatever happens while someone types', { timeout: 60_000 }, async () => {
  for (let seed = 1; seed <= 60; seed++) {
    const world = newWorld(seed);
    let window = await openWindow(world);
    let count = 0;
    for (let step = 0; step < 40; step++) {
      // One number picks the step by its range: half of all steps type, a tenth change the file
      // from outside, and a draw of 0.72 closes the page and opens it again. What is left from
      // 0.94 up lets time pass. The shared count gives each word a name of its own, so that a lost
      // word can be told from the others.
      const dice = world.random();
      if (dice < 0.5) window.type(`typed${count++}`, Math.floor(world.random() * BLOCKS));
      else if (dice < 0.6) world.change(Math.floor(world.random() * BLOCKS), `outside${count++}`);
      else if (dice < 0.7) world.weather = WEATHERS[Math.floor(world.random() * WEATHERS.length)]!;
      else if (dice < 0.75) {
        // Home at once, and back again.
        await settled(window.close());
        window = await openPage(world, window.modules);
      } else if (dice < 0.8) {
        // Killed, a moment after the last word.
        await pass(1000);
        killProgram();
        window = await openWindow(world);
      } else if (dice < 0.85) {
        // Moved, while the person goes on typing, and saves or leaves the page.
        const moved = window.moveTo(`~local/folder ${step}/plan.html`);
        await pass(Math.floor(world.random() * 2500));
        window.type(`typed${count++}`);
        // Decided before the move has answered, so that leaving and saving both fall into the time
        // when the file has moved but the window may not know it.
        const leaves = world.random() < 0.5;
        await settled(leaves ? window.close() : window.modules.flush.flushPendingSave());
        await settled(moved);
        if (leaves) window = await openPage(world, window.modules);
      } else if (dice < 0.88) {
        // Signed out, unless something is unsaved: the device forgets its drafts.
        if ((await settled(window.modules.last.attemptFinalSaveBeforeLogout())) !== 'saved') continue;
        killProgram();
        world.drafts.clear();
        window = await openWindow(world);
      } else if (dice < 0.94) {
        // An AI changes the page in its file. The person types on, and may save, or lose the program.
        const land = await window.beginAiChange(Math.floor(world.random() * BLOCKS), `outside${count++}`);
        for (let letters = 0; letters < 3; letters++) {
          window.type(`typed${count++}`, Math.floor(world.random() * BLOCKS));
          await pass(Math.floor(world.random() * 3000));
        }
        const then = world.random();
        if (then < 0.15) await settled(window.modules.flush.flushPendingSave());
        if (then > 0.85) killProgram();
        // Three endings are possible: below 0.15 the person saves first, above 0.85 the program
        // dies and nobody follows the AI's change, and in between the page takes it in.
        await land(then <= 0.85);
        if (then > 0.85) window = await openWindow(world);
      } else await pass(Math.floor(world.random() * 4000));
    }
    world.weather = 'fine';
    // Long enough for each wait between tries to run out in fine weather, so what isn't in the
    // file now has to be kept elsewhere.
    await pass(200_000);
    const kept = wordsIn(
      [world.file, ...world.versions, ...world.replaced, draftOf(world, world.path) ?? ''].join(),
    );
    // Each number below count was used once, for a typed word or for one from outside, so finding
    // either name is enough.
    const missing = Array.from({ length: count }, (_, i) => i).filter(
      (i) => !kept.some((word) => word === `typed${i}` || word === `outside${i}`),
    );
    expect(missing, `seed ${seed}`).toEqual([]);
    expect(world.strays, `seed ${seed}: written to a place that it has left`).toEqual([]);
    const inFile = wordsIn(world.file);
    // Saving twice or merging from the wrong base would show as a word that is in the file two
    // times.
    expect(new Set(inFile).size, `seed ${seed}: words repeated`).toBe(inFile.length);
  }
});

/** Nothing that the program had still to do will be done. */
function killProgram(): void {
  // Locks end with the windows that held them, so the drafts can be offered by the next window.
  locks.clear();
  const now = Date.now();
  // Changing to real timers and back drops the pending ones. The new clock goes on from the same
  // moment, so times in the drafts stay in order.
  vi.useRealTimers();
  vi.useFakeTimers({ now });
}

/** Those that the windows hold that weren't killed. */
const locks = new Set<string>();

/**
 * Takes both forms of a lock request. With a third argument it just tries whether the name is free
 * and runs the callback without noting the name. With two, the second is the callback, and the
 * name is held until its promise settles. A held name fails at once instead of waiting.
 */
async function requestLock(name: string, options: unknown, use?: () => unknown): Promise<unknown> {
  if (locks.has(name)) throw new DOMException('Nobody let it go', 'TimeoutError');
  if (use) return use();
  locks.add(name);
  return (options as () => Promise<void>)().finally(() => locks.delete(name));
}

/**
 * Fine stands twice, so two draws in six are fine.
 */
const WEATHERS = ['fine', 'fine', 'slow', 'down', 'answers lost', 'refuses'] as const;

/** The disk, the service before it, and the person's answers to questions. */
interface World {
  /**
   * Where the file lies by now, which a window may not have heard of yet.
   */
  path: string;
  /** Other paths that were written to. */
  strays: string[];
  /**
   * A test that deletes the file empties this and sets gone as well.
   */
  file: string;
  gone: boolean;
  writes: number;
  /** What was kept before an AI's change, and an AI's change that the person's page replaced. */
  versions: string[];
  /** What the person gave up when both had changed the same words. */
  replaced: string[];
  /**
   * Kept under the place that placeOf gives for an entry, so the drafts of several windows for one
   * page can lie side by side.
   */
  drafts: Map<string, DraftEntry>;
  /** Every draft that was ever kept. */
  draftsSeen: string[];
  weather: (typeof WEATHERS)[number];
  questions: number;
  /**
   * With "restore" each question is answered by giving the draft back. With "keep asking" it stays
   * open.
   */
  answer: 'restore' | 'keep asking';
  /** What somebody does before the next question is answered. */
  whileAsked?(): void;
  random(): number;
  change(block: number, word: string): void;
  replaceBlock(block: number, text: string): void;
}

function newWorld(seed: number): World {
  let state = seed;
  const blocks = Array.from({ length: BLOCKS }, (_, i) => `<p>Block ${i} begins here.</p>`);
  const world: World = {
    path: PATH,
    strays: [],
    file: `<!DOCTYPE html><html><body>\n${blocks.join('\n')}\n</body></html>`,
    gone: false,
    writes: 0,
    versions: [],
    replaced: [],
    drafts: new Map(),
    draftsSeen: [],
    weather: 'fine',
    questions: 0,
    answer: 'restore',
    random: () => {
      // Math.imul gives a signed 32-bit product, and the shift makes the sum unsigned, so the
      // result is at least 0 and below 1. The same seed gives the same numbers, which lets a
      // failing seed be run again.
      state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
      return state / 2 ** 32;
    },
    change: (block, word) => {
      world.file = withWord(world.file, block, word);
    },
    replaceBlock: (block, text) => {
      world.file = withBlock(world.file, block, text);
    },
  };
  return world;
}

function withWord(page: string, block: number, word: string): string {
  // Adds the word at the end of the block's text: "Block 1 begins here." becomes "Block 1 begins
  // here. w:mine", and a second word comes after that. A block whose opening words were replaced
  // isn't found, and the page stays as it is.
  return page.replace(new RegExp(`(Block ${block} begins here\\.[^<]*)<`), `$1 w:${word}<`);
}

function withBlock(page: string, block: number, text: string): string {
  // Replaces the whole text of the block, added words included. With "w:mine" the paragraph holds
  // nothing else, and its number can't be found again.
  return page.replace(new RegExp(`Block ${block} begins here\\.[^<]*<`), `${text}<`);
}

function wordsIn(text: string): string[] {
  // Words come in page order and repeated ones stay in, which the check for repeated words relies
  // on.
  return [...text.matchAll(/w:(\w+)/g)].map((match) => match[1]!);
}

/**
 * The entries live in the world and not in the window, so they outlast a killed program and are
 * seen by each window opened later.
 */
function shelfOf(world: World): DraftShelf {
  return {
    all: async () => [...world.drafts.values()],
    get: async (key) => world.drafts.get(placeOf(key)),
    put: async (entry) => {
      world.drafts.set(placeOf(entry), entry);
      world.draftsSeen.push(entry.content);
    },
    remove: async (key) => void world.drafts.delete(placeOf(key)),
    clear: async () => world.drafts.clear(),
  };
}

/** What all windows keep of the page. */
function draftOf(world: World, path = PATH): string | undefined {
  const drafts = [...world.drafts.values()].filter(({ filePath }) => filePath === path);
  return drafts.length > 0 ? drafts.map(({ content }) => content).join() : undefined;
}

function bridgeTo(world: World) {
  const late = () => new Promise((resolve) => setTimeout(resolve, world.weather === 'slow' ? 900 : 5));
  // Made from the length and the marked words, so a text that returns to what it was gets its old
  // revision back. A file that is changed by a new word gets another one.
  const revision = () => `r${world.file.length}:${wordsIn(world.file).join()}`;
  return {
    async readFile() {
      await late();
      if (world.weather === 'down') throw new Error('Failed to fetch');
      if (world.gone) return { success: false, status: 404 };
      return { success: true, content: world.file, revision: revision() };
    },
    async writeFile(path: string, content: string, basedOn?: string, keepVersion?: boolean) {
      // The weather and the path are looked at when the request lands, not when it is sent. A file
      // that moves meanwhile turns a write to its old path into a stray.
      await late();
      if (path !== world.path) world.strays.push(path);
      if (world.weather === 'down') throw new Error('Failed to fetch');
      if (world.weather === 'refuses') return { success: false, status: 403, error: 'No' };
      // Without a revision the write goes through whatever the file says, also when it was
      // deleted. The new path is told only when the write went to another one.
      if (basedOn !== undefined && (world.gone || basedOn !== revision()))
        return { success: false, status: 409, ...(path !== world.path && { newPath: world.path }) };
      // Has to come before the file is overwritten, or the version would be the new text.
      if (keepVersion) world.versions.push(world.file);
      world.file = content;
      world.gone = false;
      world.writes++;
      // Thrown after the file, the count and the versions have changed: the write has happened,
      // and just the answer is lost.
      if (world.weather === 'answers lost') throw new Error('Request timed out');
      return { success: true, revision: revision() };
    },
  };
}

/** A fresh window of the program, with the page open. */
async function openWindow(world: World) {
  // Each window gets modules with a state of their own. What two windows share is the world, the
  // locks and the stubbed globals, which the window opened last has set.
  vi.resetModules();
  const stored = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => void stored.set(key, value),
    removeItem: (key: string) => void stored.delete(key),
  });
  vi.stubGlobal('window', { veskarune: bridgeTo(world) });
  vi.stubGlobal('navigator', { locks: { request: requestLock } });
  // A question hears what is typed while it comes up: nobody types here.
  vi.stubGlobal('addEventListener', () => {});
  const modules = await loadModules();
  await modules.drafts.loadDrafts(async () => shelfOf(world));
  modules.notices.subscribeToNotices(() => {
    for (const question of modules.notices.currentNotices().questions) {
      world.questions++;
      world.whileAsked?.();
      world.whileAsked = undefined;
      if (world.answer !== 'restore') continue;
      // Giving the draft back in such a conflict replaces what the file says, so its words are
      // noted as given up knowingly.
      if (question.body.includes('Another program')) world.replaced.push(world.file);
      // The answer waits until the listener is through, so that the list of questions doesn't
      // change while it is being walked.
      queueMicrotask(() => question.answer(''));
    }
  });
  return openPage(world, modules);
}

/**
 * The imports run at each call, so after a reset of the modules they load fresh ones. Imports at
 * the top of the file would give all windows the same.
 */
async function loadModules() {
  return {
    autosave: await import('./autosave.ts'),
    follow: await import('../../files/follow-item.ts'),
    last: await import('../../session/last-save.ts'),
    flush: await import('./flush-save.ts'),
    retry: await import('./retry-save.ts'),
    status: await import('./save-status.ts'),
    kept: await import('./kept-draft.ts'),
    holder: await import('./draft-holder.ts'),
    drafts: await import('../../../drive/files/drafts/page-draft.ts'),
    live: await import('../live-page.ts'),
    reload: await import('../changes/reload-page.ts'),
    merged: await import('../changes/merged-page.ts'),
    room: await import('../together/kept-by-room.ts'),
    runs: await import('../../ai-runs/run-status.ts'),
    notices: await import('../../../core/kit/notices/notices.ts'),
  };
}

type Modules = Awaited<ReturnType<typeof loadModules>>;

/** Settles the page's draft and opens it, as the open flow does. */
async function openPage(world: World, modules: Modules) {
  modules.retry.forgetRetry();
  // Opening reads from a copy of the world with fine weather, so it works whatever the weather is.
  // The copy holds the file as it was when the copy was made.
  const asked = await settled(bridgeTo({ ...world, weather: 'fine' }).readFile());
  const draft = await settled(modules.kept.settleKeptDraft(world.path, { content: '', ...asked }));
  // Settling the draft may have written the file, so it is read again from a new copy.
  const opened = await settled(bridgeTo({ ...world, weather: 'fine' }).readFile());
  let text = opened.content ?? '';
  const page: LivePage = {
    filePath: world.path,
    effectiveRole: 'OWNER',
    edition: 0,
    savedEdition: 0,
    saved: { text, revision: opened.revision ?? null },
    text: () => text,
    textWithTyped: () => null,
    isBeingTypedIn: () => false,
    takeTyped: () => {},
    // Merges with the text at the moment of the merge, so what was typed while the module was
    // being fetched is in it.
    merging: async () => (base, theirs) => mergePages(base, text, theirs),
    take: (other) => {
      text = other;
    },
    continueFrom(other) {
      // Tells the save that this text replaces something, before the edit is reported.
      page.keepsReplaced = true;
      edit(other);
    },
  };
  // The way of all typing: the text changes first, because pageEdited makes its draft from what
  // text() says.
  const edit = (next: string) => {
    text = next;
    modules.autosave.pageEdited(page);
  };
  modules.live.setLivePage(page);
  // The draft could not be written back, so the page goes on from the kept words as an unsaved
  // edit.
  if (draft?.kind === 'failed') page.continueFrom(modules.kept.textToGoOnFrom(world.path, text)!);
  return {
    modules,
    page,
    type: (word: string, block = 0) => edit(withWord(text, block, word)),
    replaceBlock: (block: number, other: string) => edit(withBlock(text, block, other)),
    /** The file moves at once; the answer takes its time. */
    moveTo: (path: string) =>
      modules.follow.relocating(world.path, async () => {
        world.path = path;
        await new Promise((resolve) => setTimeout(resolve, 3000));
        return path;
      }),
    /** Answers how the AI's job ends: like every job, it only changes the text that it was made from. */
    beginAiChange: async (block: number, word: string) => {
      // The page is saved first, so that the AI's change is made from a file with the typed words
      // in it. The hold then keeps autosave back until the change has landed.
      await settled(modules.flush.flushPendingSave());
      const base = world.file;
      const release = modules.autosave.holdAutosave(page);
      return async (isFollowed: boolean) => {
        // A file that changed meanwhile isn't overwritten; the AI's word goes among the versions,
        // where the count of kept words finds it. Otherwise the old text becomes a version, since
        // the new block drops the words that were added to it.
        if (world.file === base) {
          world.versions.push(base);
          world.file = withBlock(base, block, `Block ${block} begins here. w:${word}`);
          if (isFollowed) await settled(modules.reload.showEditedFile(world.path));
        } else world.versions.push(`w:${word}`);
        // A killed window has no autosave left to go on with.
        if (isFollowed) release();
      };
    },
    status: () => modules.status.saveState.get().status,
    // The page stops being the open one as soon as the flush allows it, which can be before the
    // write has its answer.
    close: () => modules.flush.flushPendingSave({ afterRead: () => modules.live.setLivePage(null) }),
  };
}

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** Lets time pass until the promise has settled. */
async function settled<T>(promise: Promise<T>): Promise<T> {
  let done = false;
  void promise.finally(() => {
    done = true;
  });
  // Moves time in steps of 50 ms, for at most 50 seconds. A promise that needs longer is handed
  // back unsettled, and the test then waits for it with the clock standing still.
  for (let i = 0; i < 1000 && !done; i++) await pass(50);
  return promise;
}
