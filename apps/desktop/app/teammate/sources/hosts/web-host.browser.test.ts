// In a browser, a real worker looks through a real folder, and through files that another window hands to it.
import { afterEach, expect, test, vi } from 'vitest';
import { meetPage, nonceIn } from '../../../standalone/drive-picker/meet-page.ts';
import { chooseFromDrive } from '../drive/choose-from-drive.ts';
import { drivePageServed, drivePickerMissing, driveStatus } from '../drive/drive-status.ts';
import { callPageWorker } from './page-worker.ts';
import { pagePickFolder } from './pick-folder.ts';
import { webSourcesHost } from './web-host.ts';

const CONTEXT = {
  targetId: 'lease-target',
  askId: 'lease',
  requesterId: 'ben',
  workspaceId: 'ws',
  text: 'Can you send me the signed lease from 2024?',
};
/**
 * Plain ASCII, so its length in characters is also the file's size in bytes, which the first test
 * compares.
 */
const LEASE = 'Lease agreement\nfor Harbour Street 7, signed on 3 May 2024';

/**
 * Writes the files below "Papers" in the browser's private storage for this origin, which gives
 * real handles without a picker. A key is a path, and its folders are made on the way.
 */
async function folderWith(files: Record<string, string>): Promise<FileSystemDirectoryHandle> {
  const root = await navigator.storage.getDirectory();
  const papers = await root.getDirectoryHandle('Papers', { create: true });
  for (const [path, text] of Object.entries(files)) {
    // Reversed, "Rent/Scan 0012.txt" gives the file's name first and the folders after it,
    // innermost first. The loop below turns them round again, to go down from the outermost.
    const [name = '', ...folders] = path.split('/').toReversed();
    let folder = papers;
    for (const inner of folders.toReversed()) folder = await folder.getDirectoryHandle(inner, { create: true });
    const writing = await (await folder.getFileHandle(name, { create: true })).createWritable();
    await writing.write(text);
    // What is written only reaches the file once the stream is closed.
    await writing.close();
  }
  return papers;
}

// The tests share one document and one storage. A tag left behind would answer for the next page,
// and files left behind would be found by the next look. Many tests make no folder, so failing to
// remove it is no failure.
afterEach(async () => {
  document.querySelector('meta[name="lx-teammate"]')?.remove();
  const root = await navigator.storage.getDirectory();
  await root.removeEntry('Papers', { recursive: true }).catch(() => {});
});

test('the picked folder is looked through, and its file goes as one that was chosen by hand', async () => {
  const folder = await folderWith({
    'Rent/Scan 0012.txt': LEASE,
    'Holiday.txt': 'What to pack',
    'Bank/Lease account.txt': 'Signed lease 2024: IBAN DE89 3704 0044 0532 0130 00',
    '.kept/Lease 2024.txt': LEASE,
  });
  // The unused parameters give `mock.calls` its types, so that the target and the files can be
  // taken from it below.
  const sent = vi.fn(async (_: string, __: File[]) => {});
  const host = webSourcesHost({ call: callPageWorker(sent), pickFolder: async () => folder, drive: false });
  expect(await host.suggest(CONTEXT)).toMatchObject({ state: 'pick', suggestions: [{ kind: 'pick' }] });
  // A page can't grant a suggestion by its id. `grant` fails before the worker is asked.
  await expect(host.grant('lease-target', 'x')).rejects.toMatchObject({ code: 'PICK_ONLY' });
  await host.pickAndGrant!('lease-target');
  // The look goes on after the grant has been answered, so its state is asked for until it is
  // done.
  await expect.poll(async () => (await host.view('lease-target'))?.state).toBe('done');
  const view = (await host.view('lease-target'))!;
  // Four files were written and three are met: the one in ".kept" is not counted. "Holiday.txt"
  // is, because `files` counts what was met, not what fits.
  expect(view).toMatchObject({ files: 3 });
  // Found by name, because hits are sorted by how well they fit, and then by their time.
  const [private_, scan] = ['Lease account.txt', 'Scan 0012.txt'].map((name) =>
    view.hits.find((hit) => hit.name === name),
  );
  expect(view.hits).toHaveLength(2);
  expect(scan).toMatchObject({ folder: 'Papers/Rent', kind: 'text', size: LEASE.length });
  expect(private_).toMatchObject({ isPrivate: true });

  // The refused file must not reach `sent`: the first call, read below, has to be the one for the
  // scan.
  await expect(host.send('lease-target', private_!.ref)).rejects.toMatchObject({ code: 'NEEDS_CONFIRM' });
  await host.send('lease-target', scan!.ref);
  const [target, files] = sent.mock.calls[0]!;
  expect([target, await files[0]!.text()]).toEqual(['lease-target', LEASE]);
  // Nothing is left of it.
  expect(await host.view('lease-target')).toBeNull();
  // Once the file has gone, the page ends the look in the worker, so a ref that was good a moment
  // ago finds nothing.
  await expect(host.send('lease-target', scan!.ref)).rejects.toMatchObject({ code: 'FILE_GONE' });
});

// Neither file has content that fits its ending. The sheet needs a confirmation, while the picture
// goes at once, as only its name says something.
test('what a page can’t read may hold anything, and needs a second yes', async () => {
  const folder = await folderWith({ 'Signed lease 2024.xlsx': 'PK', 'Signed lease 2024.jpg': 'JFIF' });
  const sent = vi.fn(async () => {});
  const host = webSourcesHost({ call: callPageWorker(sent), pickFolder: async () => folder, drive: false });
  await host.suggest(CONTEXT);
  await host.pickAndGrant!('lease-target');
  await expect.poll(async () => (await host.view('lease-target'))?.state).toBe('done');
  const { hits } = (await host.view('lease-target'))!;
  // Refs are random, so each file is told by the kind that its ending gives it.
  const refOf = (kind: string) => hits.find((hit) => hit.kind === kind)!.ref;
  await expect(host.send('lease-target', refOf('sheet'))).rejects.toMatchObject({ code: 'NEEDS_CONFIRM' });
  // The page sends a file only after the worker has answered with it, so a refusal stops before
  // that.
  expect(sent).not.toHaveBeenCalled();
  await host.send('lease-target', refOf('image'));
  expect(sent).toHaveBeenCalledOnce();
});

test('whoever has gone back while they picked a folder has none looked through', async () => {
  const folder = await folderWith({ 'Signed lease 2024.txt': LEASE });
  const host = webSourcesHost({
    call: callPageWorker(async () => {}),
    // Ends the ask while the picker is still open. The folder is handed over afterwards, and the
    // grant has to come back as null rather than begin a look.
    async pickFolder() {
      await host.end('lease-target', 'closed');
      return folder;
    },
    drive: false,
  });
  await host.suggest(CONTEXT);
  expect(await host.pickAndGrant!('lease-target')).toBeNull();
  expect(await host.view('lease-target')).toBeNull();
});

test('files of a Drive come from another window, which learns nothing of the ask', async () => {
  const call = callPageWorker(async () => {});
  const host = webSourcesHost({ call, pickFolder: null, drive: true });
  // Without a folder picker the method is absent, not one that fails, so a caller can tell by its
  // presence.
  expect(host.pickAndGrant).toBeUndefined();
  await host.suggest(CONTEXT);
  // Plays the other window: it takes the name from behind "#n=" and hands over two files. It must
  // return at once and not wait for the meeting, since the worker is only asked after `open` has
  // returned. The empty object counts as a window; null would mean a blocked one.
  const open = vi.fn((address: string) => {
    const files = [new File(['What to pack'], 'Holiday.txt'), new File([LEASE], 'Lease.txt')];
    void meetPage(address.split('#n=')[1]!).then((page) => page.give({ files, skipped: ['Large.mov'] }));
    return {};
  });
  // Called directly, because the host's `chooseDrive` passes no options and would open a real
  // window.
  const chosen = await chooseFromDrive('lease-target', call, { enabled: true, open });
  expect(chosen).toEqual({ state: 'ready', fetched: 2, skipped: 1 });
  // The address carries the one-time name alone, 16 bytes as 32 hex digits, with neither the
  // target nor the words of the ask.
  expect(open.mock.calls).toEqual([
    [
      expect.stringMatching(/^\/w3\/drive-picker\.html#n=[\da-f]{32}$/),
      'lx-drive-picker',
      'popup,width=760,height=640',
    ],
  ]);
  await expect.poll(async () => (await host.view('lease-target'))?.state).toBe('done');
  // The person has chosen them: both are shown.
  expect((await host.view('lease-target'))!.hits).toMatchObject([
    { name: 'Lease.txt', isSure: true },
    { name: 'Holiday.txt' },
  ]);
});

test('the window that is still open for one ask begins anew for the next', async () => {
  const frame = document.createElement('iframe');
  // Has to be called before whatever causes the load, or the event may have passed unheard.
  const loaded = () => new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
  const [first, next] = ['a', 'b'].map((digit) => digit.repeat(32));
  frame.src = `/w3/drive-picker.html#n=${first}`;
  document.body.append(frame);
  await loaded();
  const view = frame.contentWindow!;
  // The page has kept the name and taken it out of its address.
  expect([nonceIn(view), view.location.hash]).toEqual([first, '']);
  // As the browser does for a window that has the name already.
  const again = loaded();
  // A new hash alone loads no document, so the wait below only ends if the page reloads itself.
  view.location.hash = `#n=${next}`;
  await again;
  expect(nonceIn(frame.contentWindow!)).toBe(next);
  frame.remove();
});

test('a Drive that isn’t there, a window that is blocked, a choice that comes to nothing', async () => {
  const open = vi.fn(() => null as unknown);
  // Two answers, used up in this order: the worker says that nothing was chosen, then the call
  // itself fails.
  const call = vi
    .fn()
    .mockResolvedValueOnce({ state: 'cancelled', code: 'CLOSED' })
    .mockRejectedValueOnce(new Error());
  const choose = (enabled: boolean) => chooseFromDrive('a', call, { enabled, open });
  expect(await choose(false)).toEqual({ state: 'not-configured' });
  expect(open).not.toHaveBeenCalled();
  expect(await choose(true)).toEqual({ state: 'blocked' });
  // The blocked try must not use up the first of the two answers.
  expect(call).not.toHaveBeenCalled();
  open.mockReturnValue({});
  expect(await choose(true)).toEqual({ state: 'cancelled', code: 'CLOSED' });
  // The failed call comes back as a cancelled choice and is not thrown. Its code is left open
  // here.
  expect(await choose(true)).toMatchObject({ state: 'cancelled' });
});

/**
 * Each just meets its form: the spaces around the first are trimmed before the test, the key has
 * exactly 35 characters after its prefix, and the number has the fewest digits allowed, six.
 */
const SET = {
  LX_DRIVE_CLIENT_ID: ' 1234-abc9.apps.googleusercontent.com ',
  LX_DRIVE_API_KEY: `AIza${'x'.repeat(35)}`,
  LX_DRIVE_APP_ID: '123456',
};

// The columns are the tag's content, whether the picker's page is served, and whether a Drive can
// be chosen. Only a literal true counts, so "yes" doesn't. A served page still needs the settings
// unless it has samples, and settings alone don't make it served. Null adds no tag, so the build
// decides.
test.each([
  [null, false, false],
  ['', false, false],
  ['no JSON', false, false],
  ['{"drive":"yes"}', false, false],
  ['{"drive":true}', true, false],
  ['{"drive":true,"sample":true}', true, true],
  [JSON.stringify({ drive: true, ...SET }), true, true],
  [JSON.stringify({ ...SET }), false, false],
])('a page that says %s', (content, isServed, enabled) => {
  if (content !== null) {
    document.head.append(Object.assign(document.createElement('meta'), { name: 'lx-teammate', content }));
  }
  expect([drivePageServed(), driveStatus().enabled]).toEqual([isServed, enabled]);
});

test('settings that are missing or malformed are named', () => {
  expect(drivePickerMissing(SET)).toEqual([]);
  expect(drivePickerMissing({})).toEqual(Object.keys(SET));
  // Each is wrong in one way: capitals in the id, one character too many in the key, and a number
  // where a string is needed.
  const wrong = {
    LX_DRIVE_CLIENT_ID: '1234-ABC.apps.googleusercontent.com',
    LX_DRIVE_API_KEY: `AIza${'x'.repeat(36)}`,
    LX_DRIVE_APP_ID: 123456,
  };
  expect(drivePickerMissing(wrong)).toEqual(Object.keys(SET));
});

test('whoever picks no folder has changed nothing', async () => {
  const view = window as { showDirectoryPicker?: unknown };
  const before = view.showDirectoryPicker;
  try {
    view.showDirectoryPicker = async () => {
      // What a browser throws when the person closes the picker. `pagePickFolder` turns it into
      // "CANCELLED", and the host turns that into null.
      throw new DOMException('', 'AbortError');
    };
    const call = vi.fn();
    // `pagePickFolder` looks for the browser's picker when it is called, so the replacement has to
    // be in place by now.
    const host = webSourcesHost({ call, pickFolder: pagePickFolder(), drive: false });
    expect(await host.pickAndGrant!('a')).toBeNull();
    expect(call).not.toHaveBeenCalled();
    delete view.showDirectoryPicker;
    expect(pagePickFolder()).toBeNull();
  } finally {
    // Put back even when an expectation fails, as later tests use the same window.
    view.showDirectoryPicker = before;
  }
});

test('where no folder can be picked, none is offered', async () => {
  const host = webSourcesHost({ call: callPageWorker(vi.fn(async () => {})), pickFolder: null, drive: true });
  // The worker's offer has a "pick" suggestion, as the first test shows; the host empties the list
  // when there is no picker.
  expect(await host.suggest(CONTEXT)).toMatchObject({ suggestions: [] });
});
