// A text file that is moved or deleted right after the last letter, while its service is slow to answer.
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { loadDrafts } from '../../drive/files/drafts/page-draft.ts';
import { followTextFiles } from '../../drive/viewer/text/open-texts.ts';
import { beginWriting, hasLeftWords, TextWriting } from '../../drive/viewer/text/text-writing.ts';
import { giveUpPages } from '../open-page/live-page.ts';
import { followPath, relocating, removing } from './follow-item.ts';

const OLD = 'ws/Notes/list.txt';
/**
 * The files on the disk by their paths. Moves put a new map in its place, so the stubs look it up
 * anew at each call.
 */
let files: Map<string, string>;

beforeEach(() => {
  vi.useFakeTimers();
  files = new Map([[OLD, 'One']]);
  const readFile = async (path: string) => ({
    success: files.has(path),
    content: files.get(path),
    revision: 'r',
  });
  const writeFile = async (path: string, text: string) => {
    // The text lands only after 300 ms. A save that has begun can therefore still reach the old
    // path after the file has left it, if the move doesn't wait for it.
    await wait(300);
    files.set(path, text);
    return { success: true, revision: 'r' };
  };
  vi.stubGlobal('window', { veskarune: { readFile, writeFile } });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// In the second case only the folder's path is given to the move, and the path of the open text
// has to be worked out from it.
it.each([
  ['the file is renamed', OLD, 'ws/Notes/plan.txt', 'ws/Notes/plan.txt'],
  ['its folder is moved', 'ws/Notes', 'ws/Old/Notes', 'ws/Old/Notes/list.txt'],
])('%s: its words go along, also what is typed meanwhile', async (_, from, to, path) => {
  const writing = new TextWriting(OLD, { text: 'One', revision: 'r' });
  const leave = writing.show();
  writing.type('One two');
  // The file changes its place halfway, with whatever it holds at that moment, and the answer
  // comes another 500 ms later. In between, the old path is gone and nobody here has been told the
  // new one.
  const moving = relocating(from, async () => {
    await wait(500);
    files = new Map([[path, files.get(OLD)!]]);
    await wait(500);
    return to;
  });
  await vi.advanceTimersByTimeAsync(600);
  // Typed while the move, which takes at least 1000 ms, is still under way. These words must wait
  // and then go to the new path.
  writing.type('One two three');
  await vi.advanceTimersByTimeAsync(5000);
  expect(await moving).toBe(to);
  writing.type('One two three four');
  leave();
  await vi.advanceTimersByTimeAsync(5000);
  // Comparing the whole map also shows a file that a late save would have made again at the old
  // path.
  expect([...files]).toEqual([[path, 'One two three four']]);
});

it('a deleted text stays deleted, and one that could not be deleted is written on', async () => {
  // The failed deletion comes first, because the second round starts from the text that it leaves
  // in the file.
  for (const isGone of [false, true]) {
    const writing = new TextWriting(OLD, { text: files.get(OLD)!, revision: 'r' });
    const leave = writing.show();
    const deleting = removing(OLD, async () => {
      // The file is gone at once, but the answer takes 500 ms. What is typed in between must not
      // bring it back. If the answer is false, the same words have to be saved after all.
      if (isGone) files.clear();
      await wait(500);
      return isGone;
    });
    await vi.advanceTimersByTimeAsync(10);
    writing.type('One two');
    await vi.advanceTimersByTimeAsync(3000);
    await deleting;
    leave();
    await vi.advanceTimersByTimeAsync(9000);
    expect([...files]).toEqual(isGone ? [] : [[OLD, 'One two']]);
  }
});

it('nothing is written any more once the person has signed out', async () => {
  const writing = new TextWriting(OLD, { text: 'One', revision: 'r' });
  const leave = writing.show();
  writing.type('One two');
  // Giving up comes before leaving, so neither the pending save nor the one that leaving could set
  // off may write.
  giveUpPages();
  leave();
  await vi.advanceTimersByTimeAsync(9000);
  expect([...files]).toEqual([[OLD, 'One']]);
});

it('what was saved without an answer stands in the text once, also when that is opened again', async () => {
  const file = { text: 'One', revision: 0 };
  const readFile = async () => ({ success: true, content: file.text, revision: String(file.revision) });
  const writeFile = async (_path: string, text: string, revision: string) => {
    if (revision !== String(file.revision)) return { success: false, status: 409 };
    Object.assign(file, { text, revision: file.revision + 1 });
    // The first save reaches the file, which is then at revision 1, but its answer is lost. The
    // next one is still based on 0 and gets a 409, although nobody else has written anything.
    if (file.revision === 1) throw new Error('Failed to fetch');
    return { success: true, revision: String(file.revision) };
  };
  vi.stubGlobal('window', { veskarune: { readFile, writeFile } });
  const writing = new TextWriting(OLD, { text: 'One', revision: '0' });
  const leave = writing.show();
  writing.type('One twp');
  await vi.advanceTimersByTimeAsync(1500);
  // The file holds “One twp” from the unanswered save. Taken for the words of somebody else, it
  // would be put together with “One two”, and the text would have both.
  writing.type('One two');
  await vi.advanceTimersByTimeAsync(9000);
  expect(file.text).toBe('One two');
  leave();

  // The window was closed before it heard that its last words were saved.
  const again = new TextWriting(OLD, { text: file.text, revision: String(file.revision) });
  // The second argument is the text that the words were typed into. The file has them already, so
  // adding the difference between “One” and “One two” once more would double it.
  await again.goOnFrom('One two', 'One');
  expect(file.text).toBe('One two');
  // Of the two words that were added to “One”, the file already has the first, so only “three” may
  // be added.
  await again.goOnFrom('One two three', 'One');
  expect(file.text).toBe('One two three');
});

it('what was shortened without a connection stays so, though others have written before and behind it', async () => {
  const file = {
    text: 'On Monday we meet. Please bring all of your old papers. I am looking forward to seeing you there.',
    revision: 0,
  };
  let isCut = true;
  const readFile = async () => ({ success: true, content: file.text, revision: String(file.revision) });
  const writeFile = async (_path: string, text: string, revision: string) => {
    if (isCut) throw new Error('Failed to fetch');
    if (revision !== String(file.revision)) return { success: false, status: 409 };
    Object.assign(file, { text, revision: file.revision + 1 });
    return { success: true, revision: String(file.revision) };
  };
  vi.stubGlobal('window', { veskarune: { readFile, writeFile } });
  const writing = new TextWriting(OLD, { text: file.text, revision: '0' });
  const leave = writing.show();
  // The middle sentence gets shorter, while the changes of the others lie before and behind it.
  writing.type('On Monday we meet. Please bring them. I am looking forward to seeing you there.');
  await vi.advanceTimersByTimeAsync(1500);
  // “Tuesday” is a letter longer than “Monday”, so everything behind it moves by one. A cut made
  // at the old position would take the wrong letters.
  const theirs = file.text.replace('Monday', 'Tuesday').replace('there', 'at ten');
  // With the new revision, the waiting save, based on 0, is refused with a 409 once the connection
  // is back. Both versions then have to be put together.
  Object.assign(file, { text: theirs, revision: 1 });
  isCut = false;
  await vi.advanceTimersByTimeAsync(9000);
  expect(file.text).toBe('On Tuesday we meet. Please bring them. I am looking forward to seeing you at ten.');
  leave();
});

it('a line that was written anew without a connection, as others did, gets a file beside theirs', async () => {
  const made: string[] = [];
  vi.stubGlobal('fetch', async (_address: string, { body }: RequestInit) => {
    // Notes what each new file is made with, so that the test can tell how many there were and
    // what they hold.
    made.push((await new Response(body).json()).content);
    return Response.json({ filePath: 'ws/Notes/list (2).txt' });
  });
  const file = {
    text: 'On the last Saturday in April the quay belongs to all of us.\nBring tea.',
    revision: 0,
  };
  let isCut = true;
  const readFile = async () => ({ success: true, content: file.text, revision: String(file.revision) });
  const writeFile = async (_path: string, text: string, basedOn: string) => {
    if (isCut) throw new Error('Failed to fetch');
    if (basedOn !== String(file.revision)) return { success: false, status: 409 };
    Object.assign(file, { text, revision: file.revision + 1 });
    return { success: true, revision: String(file.revision) };
  };
  vi.stubGlobal('window', { veskarune: { readFile, writeFile } });
  const writing = new TextWriting(OLD, { text: file.text, revision: '0' });
  const leave = writing.show();
  writing.type('Closed.\nBring tea.');
  await vi.advanceTimersByTimeAsync(1500);
  // Both have replaced the same first line, so no order of the two changes would make sense. The
  // text takes theirs, and the words from here go whole into the file beside it.
  Object.assign(file, { text: 'Moved.\nBring tea.', revision: 1 });
  isCut = false;
  await vi.advanceTimersByTimeAsync(9000);
  const found = () => [made, writing.state.get().value];
  await vi.waitFor(() => expect(found()).toEqual([['Closed.\nBring tea.'], 'Moved.\nBring tea.']));
  // Others agree by now, while this person goes on below.
  Object.assign(file, { text: 'Closed.\nBring tea.', revision: 2 });
  writing.type('Moved.\nBring tea.\nAnd cake.');
  await vi.advanceTimersByTimeAsync(9000);
  expect(found()).toEqual([['Closed.\nBring tea.'], 'Closed.\nBring tea.\nAnd cake.']);
  leave();
});

it('words that were kept never take the place of what others have written since, also while they can have no file of their own', async () => {
  files.set(OLD, 'We meet on Friday');
  const writing = new TextWriting(OLD, { text: 'We meet on Friday', revision: 'r' });
  // Three texts differ: Sunday was typed into Monday, and the file says Friday by now. The file
  // keeps Friday, while Sunday stays in the text that is shown here and isn't lost.
  void writing.goOnFrom('We meet on Sunday', 'We meet on Monday');
  await vi.advanceTimersByTimeAsync(9000);
  expect([files.get(OLD), writing.state.get().value]).toEqual(['We meet on Friday', 'We meet on Sunday']);
  writing.giveUp();
});

it.each(['Another list', ''])(
  'words of a text that is gone get a file of their own, not into “%s”, which has its name',
  async (there) => {
    files.set(OLD, there);
    const made: string[] = [];
    vi.stubGlobal('fetch', async (_address: string, { body }: RequestInit) => {
      made.push((await new Response(body).json()).content);
      return Response.json({ filePath: 'ws/Notes/list (2).txt' });
    });
    const writing = new TextWriting(OLD, { text: there, revision: 'r' });
    // With null there is no earlier text to compare with, so the words can't be put together with
    // what is in the file now.
    await writing.goOnFrom('Bread\nMilk', null);
    await vi.advanceTimersByTimeAsync(9000);
    // The text that is open shows the file as it is. The kept words are only in the new one.
    expect([made, files.get(OLD), writing.state.get().value]).toEqual([['Bread\nMilk'], there, there]);
    writing.giveUp();
  },
);

it('whoever comes back to a text sees what was changed in it elsewhere, and keeps what they are typing', async () => {
  let revision = 'r1';
  const readFile = async () => ({ success: true, content: files.get(OLD), revision });
  vi.stubGlobal('window', { veskarune: { ...window.veskarune, readFile } });
  const writing = new TextWriting(OLD, { text: 'One', revision });
  const leave = writing.show();
  files.set(OLD, 'One\nTwo');
  revision = 'r2';
  followTextFiles();
  // Advancing by nothing still lets finished promises go on, which is enough here because this
  // readFile answers without a delay.
  await vi.advanceTimersByTimeAsync(0);
  expect(writing.state.get().value).toBe('One\nTwo');
  files.set(OLD, 'Zero');
  revision = 'r3';
  followTextFiles();
  // Typed after the reading has begun and before its answer is handled. The answer, “Zero”, may no
  // longer replace the text then.
  writing.type('One\nTwo three');
  await vi.advanceTimersByTimeAsync(0);
  expect(writing.state.get().value).toBe('One\nTwo three');
  // Giving up first means that leaving has nothing to save.
  writing.giveUp();
  leave();
});

it('what others write in a text while it is read or saved here is seen, too', async () => {
  let file = { text: 'One', revision: 'r1' };
  const readFile = async () => {
    // The content is taken before the wait, so the answer can be out of date when it arrives, as
    // with a slow connection.
    const { text: content, revision } = file;
    await wait(300);
    return { success: true, content, revision };
  };
  const writeFile = async (_path: string, text: string) => {
    file = { text, revision: `${file.revision}+` };
    // The revision is taken before the wait, too. If others write during the 300 ms, the answer
    // names a revision that the file no longer has, and that is how their change can be noticed.
    const { revision } = file;
    await wait(300);
    return { success: true, revision };
  };
  vi.stubGlobal('window', { veskarune: { readFile, writeFile } });
  const writing = new TextWriting(OLD, file);
  const leave = writing.show();
  const writeThere = async (text: string) => {
    // Each change by others adds a dot and each save from here a plus: r1 becomes “r1.” and then
    // “r1..”, and a save makes “r1..+” of it.
    file = { text, revision: `${file.revision}.` };
    followTextFiles(OLD);
    await vi.advanceTimersByTimeAsync(100);
  };
  await writeThere('One\nTwo');
  // Comes 100 ms after the first change, while the reading for that one still takes 300 ms. Its
  // answer lacks “Three”, so the file has to be read once more.
  await writeThere('One\nTwo\nThree');
  await vi.advanceTimersByTimeAsync(900);
  expect(writing.state.get().value).toBe('One\nTwo\nThree');
  writing.type('Mine\nTwo\nThree');
  await vi.advanceTimersByTimeAsync(1100);
  // The line below is written by others on top of what was typed here, and has to show up without
  // a further call from the test.
  await writeThere('Mine\nTwo\nThree\nFour');
  await vi.advanceTimersByTimeAsync(900);
  expect(writing.state.get().value).toBe('Mine\nTwo\nThree\nFour');
  writing.giveUp();
  leave();
});

it('a text that was renamed meanwhile doesn’t take in the one that has its old name', async () => {
  // The service knows the page by its lasting id and says that it is at plan.txt now. The file at
  // the old path is therefore another one, and its text must stay out.
  vi.stubGlobal('fetch', async () => Response.json({ filePath: 'ws/Notes/plan.txt' }));
  const writing = new TextWriting(OLD, { text: 'One', revision: 'r1' });
  writing.place.lastingId = 'page-1';
  const leave = writing.show();
  files.set(OLD, 'Another list');
  followTextFiles();
  await vi.advanceTimersByTimeAsync(100);
  expect(writing.state.get().value).toBe('One');
  writing.giveUp();
  leave();
});

it('what an old program has written in its own encoding keeps its letters when both are put together', async () => {
  let file = { text: 'Grüße', revision: '1' };
  const readFile = async () => ({ success: true, content: file.text, revision: file.revision });
  const writeFile = async (_path: string, text: string, revision: string) => {
    if (revision !== file.revision) return { success: false, status: 409 };
    file = { text, revision: `${revision}1` };
    return { success: true, revision: file.revision };
  };
  vi.stubGlobal('window', { veskarune: { readFile, writeFile } });
  // The bytes as they are in the file, where each umlaut is a single byte that isn't valid UTF-8.
  vi.stubGlobal('fetch', async () => new Response(Buffer.from('Grüße\nKäse', 'latin1')));
  const writing = new TextWriting(OLD, file);
  const leave = writing.show();
  // Read as UTF-8, ü, ß and ä each turn into a replacement character. If this were put together
  // with the typed text, the letters would be lost for good in the next save.
  file = { text: 'Gr\ufffd\ufffde\nK\ufffdse', revision: '2' };
  // The save is based on revision 1 and the file is at 2, so it is refused and the texts are
  // merged: “Liebe ” comes from here, the second line from the other program.
  writing.type('Liebe Grüße');
  await vi.advanceTimersByTimeAsync(1500);
  expect(file.text).toBe('Liebe Grüße\nKäse');
  leave();
});

it('two texts, of which one has the name of the other by now, are each written on in their own file', () => {
  const texts = ['list', 'plan'].map((name) => {
    const writing = new TextWriting(`ws/Notes/${name}.txt`, { text: name, revision: 'r' });
    writing.place.lastingId = name;
    writing.show();
    return writing;
  });
  // After this call both texts have the path plan.txt. Only the id in the next call tells which of
  // them goes on to done.txt. By the path alone, the first would be taken along.
  followPath('ws/Notes/list.txt', 'ws/Notes/plan.txt', 'list');
  followPath('ws/Notes/plan.txt', 'ws/Notes/done.txt', 'plan');
  expect(texts.map(({ filePath }) => filePath)).toEqual(['ws/Notes/plan.txt', 'ws/Notes/done.txt']);
  for (const text of texts) text.giveUp();
});

it('a text that another program has moved is written on there', async () => {
  const NEW = 'ws/Notes/plan.txt';
  const written: string[] = [];
  const writeFile = async (path: string) => {
    written.push(path);
    // The save itself tells where the file is now. The first one still goes to the old path, and
    // every later one has to use the new path.
    return { success: true, revision: 'r', newPath: path === OLD ? NEW : undefined };
  };
  vi.stubGlobal('window', { veskarune: { writeFile } });
  const writing = new TextWriting(OLD, { text: 'One', revision: 'r' });
  const leave = writing.show();
  for (const text of ['One two', 'One two three']) {
    writing.type(text);
    await vi.advanceTimersByTimeAsync(1500);
  }
  expect([written, writing.filePath]).toEqual([[OLD, NEW], NEW]);
  leave();
});

it('a text that was renamed while nobody answered is written on under its new name', async () => {
  const NEW = 'ws/Notes/plan.txt';
  let isCut = false;
  // Taken from the window that was set up before each test, because the next stub replaces that
  // object.
  const { readFile, writeFile } = window.veskarune;
  const online =
    <T extends unknown[], A>(call: (...given: T) => Promise<A>) =>
    async (...given: T) => {
      // Asked when a call begins, so the same functions fail or work as the test cuts the
      // connection and brings it back.
      if (isCut) throw new Error('Failed to fetch');
      return call(...given);
    };
  vi.stubGlobal('window', { veskarune: { readFile: online(readFile), writeFile: online(writeFile) } });
  const answer = online(async (address: string) =>
    Response.json({ filePath: NEW, lastingId: address && 'page-1' }),
  );
  vi.stubGlobal('fetch', answer);
  const writing = new TextWriting(OLD, { text: 'One', revision: 'r' });
  // Has to happen while the service can still be reached: its answer carries the lasting id by
  // which the text can be found after the renaming.
  await writing.lookUp();
  const leave = writing.show();
  isCut = true;
  writing.type('One two');
  await vi.advanceTimersByTimeAsync(1500);
  // Renamed while the connection is cut, with the text that had been saved until then. A save to
  // the old path would leave two files.
  files = new Map([[NEW, files.get(OLD)!]]);
  isCut = false;
  await vi.advanceTimersByTimeAsync(9000);
  expect([...files]).toEqual([[NEW, 'One two']]);
  leave();
});

it('half a word that is being typed in another window is gone on with there, and here once that has ended', async () => {
  const draft = { filePath: OLD, content: 'One tw', savedAt: 1, byteLength: 6, window: 'w', holder: 'lock' };
  let isOpenThere = true;
  // While the other window is open, it holds the lock and the request runs out of time. Once it
  // has closed, the request is answered.
  const request = async () => {
    if (isOpenThere) throw new DOMException('Nobody let it go', 'TimeoutError');
    return false;
  };
  vi.stubGlobal('navigator', { locks: { request } });
  vi.stubGlobal('fetch', async () => new Response(files.get(OLD)));
  // Leads from the draft back to the text it was typed into: from position 3 of “One tw”, three
  // characters go and nothing comes in, which leaves “One”.
  const base = { index: 3, deleteCount: 3, insert: '' };
  await loadDrafts(async () => ({
    all: async () => [{ ...draft, base }],
    get: async () => undefined,
    put: async () => {},
    remove: async () => {},
    clear: async () => {},
  }));
  const shown: [string, boolean][] = [];
  // The loop sets the variable that the stubbed lock reads, so the other window is open in the
  // first round and closed in the second.
  for (isOpenThere of [true, false]) {
    const isLeft = await hasLeftWords(OLD);
    const opening = beginWriting(OLD);
    await vi.advanceTimersByTimeAsync(5000);
    const writing = await opening;
    shown.push([writing.state.get().value, isLeft]);
    writing.giveUp();
  }
  // At first the file's own text shows and nothing counts as left behind. After that, the draft is
  // taken over.
  expect(shown).toEqual([
    ['One', false],
    ['One tw', true],
  ]);
});

it('whoever leaves a text without a connection, and comes back to it, finds their words', async () => {
  vi.stubGlobal('fetch', async () => {
    throw new TypeError('Failed to fetch');
  });
  // Here fetch is already the stub from above, so reading and writing fail in the same way as
  // every request.
  vi.stubGlobal('window', { veskarune: { readFile: fetch, writeFile: fetch } });
  const writing = new TextWriting(OLD, { text: 'One', revision: 'r' });
  const leave = writing.show();
  writing.type('One two');
  leave();
  await vi.advanceTimersByTimeAsync(500);
  // Neither the file nor the service can be read, so the words can only come from what was kept
  // here. They are still waiting to be saved.
  expect((await beginWriting(OLD)).state.get()).toEqual({ value: 'One two', is: 'waiting' });
  writing.giveUp();
});

function wait(ms: number): Promise<void> {
  // Uses the faked setTimeout, so it ends only when a test advances the clock far enough.
  return new Promise((resolve) => setTimeout(resolve, ms));
}
