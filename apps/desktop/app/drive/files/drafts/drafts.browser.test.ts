/*
 * Runs the drafts against the browser's own IndexedDB and local storage, from keeping and reading
 * back through comparing to restoring. Calling `loadDrafts` again plays a new start: it empties
 * the memory and fills it from the shelf, so a test first waits for `draftsStored`. Owner, shelf
 * and held drafts are state of the module and outlive a test; the hooks empty the drafts, and a
 * test that sets an owner sets it back to null. The restoring tests work on a page and a draft in
 * memory instead.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { draftMeaningfullyDiffers } from './draft-difference.ts';
import { noteDraftCause, readIndex } from './draft-index.ts';
import { type DraftEntry, type DraftShelf, openDraftShelf } from './draft-shelf.ts';
import {
  clearAllDrafts,
  clearDraft,
  draftBase,
  draftDisplayName,
  draftsStored,
  listDrafts,
  loadDrafts,
  persistDraft,
  readDraft,
  setDraftOwner,
  unkeptDrafts,
} from './page-draft.ts';
import { type RestoreDeps, restoreDraft, settleDraftOnce } from './restore-draft.ts';

// Other tests of the same browser may have left some.
beforeEach(async () => {
  // Must come first: without a shelf `clearAllDrafts` empties the memory but not the device, and
  // the test before may have left none, or one with little room.
  await loadDrafts();
  clearAllDrafts();
  await draftsStored();
});
afterEach(async () => {
  // A test that fails while its clock is set back would otherwise hand that clock to the next one.
  vi.useRealTimers();
  clearAllDrafts();
  await draftsStored();
});

/**
 * Goes through the index and shows what the present owner may see. Two drafts of one page would
 * fall together under its path here.
 */
const contents = () => Object.fromEntries(listDrafts().map((draft) => [draft.filePath, draft.content]));

describe('keeping drafts', () => {
  it('gives back after a start what was kept before it, once for each page', async () => {
    persistDraft('ws/a.html', 'one');
    persistDraft('ws/a.html', 'two');
    persistDraft('ws/b.html', 'three');
    expect(await draftsStored()).toBe(true);
    // A killed browser may have lost everything in local storage.
    localStorage.clear();
    // `listDrafts` starts from the index, which has just been wiped. It is filled again from the
    // paths of the drafts on the shelf.
    await loadDrafts();
    expect(contents()).toEqual({ 'ws/a.html': 'two', 'ws/b.html': 'three' });
  });

  it('knows what a page was typed on, also where nothing of that is left', () => {
    // With equal texts there is nothing to turn back, yet a base must be stored, or `draftBase`
    // would give null. For 'one two', taking out 4 units at index 3 gives 'one' again.
    for (const content of ['one', 'one two']) {
      persistDraft('ws/a.html', content, 'one');
      expect(draftBase(readDraft('ws/a.html')!)).toBe('one');
    }
  });

  it('gives long pages back whole, though only their changes are stored', async () => {
    // 22 characters 6000 times make 132,000, which is over the 100,000 from which a page is stored
    // as a ground and an edit.
    const long = (word: string) => `<p>${'Some words that stay. '.repeat(6000)}</p><p>${word}</p>`;
    // The first word makes the ground. Each later edit is made against that ground and not against
    // the word before, so the last edit alone is enough to rebuild the page.
    for (const word of ['one', 'two', 'three 🙂', 'three 🙃']) persistDraft('ws/long.html', long(word));
    await draftsStored();
    await loadDrafts();
    expect(contents()).toEqual({ 'ws/long.html': long('three 🙃') });
    // Another window, with a ground of its own.
    persistDraft('ws/long.html', long('four'));
    await draftsStored();
    await loadDrafts();
    expect(contents()).toEqual({ 'ws/long.html': long('four') });
  });

  it('keeps what is typed after a phone has closed the database of a window that lay in the background', async () => {
    const opened = vi.spyOn(indexedDB, 'open');
    await loadDrafts();
    const before = `<p>${'Some words that stay. '.repeat(6000)}</p>`;
    persistDraft('ws/a.html', before);
    await draftsStored();
    // The spy lets the call through, so its first result is the request whose database the shelf
    // now holds.
    const { result: database } = opened.mock.results[0]!.value as IDBOpenDBRequest;
    database.close();
    persistDraft('ws/b.html', 'the last words');
    // A closed database refuses a transaction, and the second try after `makeRoom` fails in the
    // same way, so the page is noted as unkept.
    expect(await draftsStored()).toBe(false);
    // Closing by script fires no close event, so it is sent by hand. It makes the shelf reopen and
    // `keepUnkept` store the last words again.
    database.dispatchEvent(new Event('close'));
    await vi.waitFor(() => expect(unkeptDrafts.get().size).toBe(0));
    opened.mockRestore();
    // Reopening forgot the grounds, so this long page is stored with a new one.
    persistDraft('ws/a.html', `${before}<p>one more</p>`);
    expect(await draftsStored()).toBe(true);
    await loadDrafts();
    expect(contents()).toEqual({ 'ws/a.html': `${before}<p>one more</p>`, 'ws/b.html': 'the last words' });
  });

  it('says why a page was not saved only for causes it knows', () => {
    // An empty text is a draft as well: `readable` asks for a string, not for a filled one.
    persistDraft('ws/a.html', '');
    noteDraftCause('ws/a.html', 'signin');
    expect(readDraft('ws/a.html')?.cause).toBe('signin');
    localStorage.setItem('lx_draft_cause:ws/a.html', 'offline');
    expect(readDraft('ws/a.html')).not.toHaveProperty('cause');
  });

  it('makes room from drafts older than a week when the device is full', async () => {
    const day = 86_400_000;
    const full = await fullShelf(2);
    await loadDrafts(async () => full);
    // Only the date is faked. 'old' is 8 days old and 'yesterday' 1 day, on either side of the
    // limit of 7 days.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 8 * day });
    persistDraft('ws/old.html', 'old');
    vi.setSystemTime(Date.now() + 7 * day);
    persistDraft('ws/yesterday.html', 'yesterday');
    await draftsStored();
    vi.useRealTimers();
    // With two others there the first try is refused; `makeRoom` drops 'old', and the second try
    // fits.
    persistDraft('ws/new.html', 'new');
    expect(await draftsStored()).toBe(true);
    expect(contents()).toEqual({ 'ws/yesterday.html': 'yesterday', 'ws/new.html': 'new' });
    expect(readIndex()).toEqual(['ws/yesterday.html', 'ws/new.html']);
  });

  it('keeps what each person of a shared device has typed, whatever the others do', async () => {
    setDraftOwner('ada');
    persistDraft('ws/a.html', 'hers');
    setDraftOwner('ben');
    expect(readDraft('ws/a.html')).toBeNull();
    persistDraft('ws/a.html', 'his');
    clearDraft('ws/a.html');
    clearAllDrafts();
    // He has signed out before the device gets to it.
    setDraftOwner(null);
    await draftsStored();
    await loadDrafts();
    setDraftOwner('ben');
    expect(contents()).toEqual({});
    setDraftOwner('ada');
    expect(contents()).toEqual({ 'ws/a.html': 'hers' });
    clearAllDrafts();
    setDraftOwner(null);
    // With no owner set everybody's drafts are listed, so an empty list shows that hers are really
    // gone.
    expect(contents()).toEqual({});
  });

  it('finds the drafts of before there was one for each person', async () => {
    const database = await new Promise<IDBDatabase>((resolve) => {
      const opening = indexedDB.open('lx-drafts');
      opening.onsuccess = () => resolve(opening.result);
    });
    // Its key is the bare path and it has no `path` of its own, by which `tidy` knows a record
    // that must move to its owner's place.
    const old = { filePath: 'ws/a.html', content: 'hers', savedAt: Date.now(), byteLength: 4, owner: 'ada' };
    const writing = database.transaction('pages', 'readwrite');
    writing.objectStore('pages').put(old);
    await new Promise((resolve) => {
      writing.oncomplete = resolve;
    });
    database.close();
    setDraftOwner('ada');
    // As on a full disk, the whole step is taken back: a key can't be added twice.
    const full = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (
      this: IDBObjectStore,
      draft,
    ) {
      this.add(draft);
      return this.add(draft);
    });
    // The failed step also takes back its delete, and `all` still returns what it had read before
    // tidying.
    await loadDrafts();
    expect(contents()).toEqual({ 'ws/a.html': 'hers' });
    full.mockRestore();
    await loadDrafts();
    expect(contents()).toEqual({ 'ws/a.html': 'hers' });
    // The entry itself is passed, since a bare path would look for a draft of this window, and
    // this one names no window. It is removed from the owner's place, where the second load has
    // put it.
    clearDraft(readDraft('ws/a.html')!);
    await draftsStored();
    await loadDrafts();
    expect(contents()).toEqual({});
    setDraftOwner(null);
  });

  it('drops nobody else’s new drafts to make room, and knows what it could not keep', async () => {
    const full = await fullShelf(1);
    await loadDrafts(async () => full);
    setDraftOwner('ada');
    persistDraft('ws/a.html', 'hers');
    await draftsStored();
    setDraftOwner('ben');
    persistDraft('ws/b.html', 'his');
    // Her draft is new, so `makeRoom` leaves it and the second try is refused as well.
    expect(await draftsStored()).toBe(false);
    expect([...unkeptDrafts.get()]).toEqual(['ws/b.html']);
    clearDraft('ws/b.html');
    expect(unkeptDrafts.get().size).toBe(0);
    setDraftOwner('ada');
    expect(contents()).toEqual({ 'ws/a.html': 'hers' });
    setDraftOwner(null);
  });

  it('keeps none where the browser has no database', async () => {
    // The rejection does not come out of `loadDrafts`; it leaves the shelf null.
    await loadDrafts(() => Promise.reject(new Error('private window')));
    expect(persistDraft('ws/a.html', 'text')).toBe(false);
    expect(readDraft('ws/a.html')).toBeNull();
  });

  // An index page takes the name of its folder; without a folder it keeps its own.
  it.each([
    ['ws/A/index.html', 'A'],
    ['ws/index.html', 'ws'],
    ['ws/A/Report.HTM', 'Report'],
    ['index.html', 'index'],
    ['', ''],
  ])('names the page %s "%s"', (path, name) => expect(draftDisplayName(path)).toBe(name));
});

describe('what counts as a difference', () => {
  const page = (body: string) => `<!doctype html><html><body>${body}</body></html>`;
  // Spaces count inside `pre` and `textarea`, but not between or within the paragraphs here.
  it.each([
    ['<p data-lumivex-ele-id="e1" data-veskarune-id=\'x\'>a</p>', '<p>a</p>', false],
    ['<input disabled="" >\n  <p>a  b</p>', '<input disabled ><p>a b</p>', false],
    ['<p>a&nbsp;b &eacute; &#8212;</p>', '<p>a\u00a0b é —</p>', false],
    ['<script nonce="1">x</script>', '<script>x</script>', false],
    ['<div data-ai-streaming-banner>Writing</div> <p>a</p>', '<p>a</p>', false],
    ['<script src="/static/lx-data-client.v3.min.js"></script><p>a</p>', '<p>a</p>', false],
    ['<p>&amp;</p>', '<p>&#38;</p>', true],
    ['<p>a word</p>', '<p>a ward</p>', true],
    ['<pre>a\n  b</pre>', '<pre>a\n b</pre>', true],
    ['<textarea> a</textarea>', '<textarea>a</textarea>', true],
  ])('%s | %s', (draft, saved, differs) => {
    expect(draftMeaningfullyDiffers(page(draft), page(saved))).toBe(differs);
  });

  it('is any difference at all in a plain text', () => {
    expect(draftMeaningfullyDiffers('a  b', 'a b')).toBe(true);
  });
});

describe('restoring', () => {
  const entry = (content: string, savedAt: number): DraftEntry => ({
    filePath: 'ws/a.html',
    content,
    savedAt,
    byteLength: content.length,
  });

  // The functions read and write through `at`, so a test can swap a draft or a function midway,
  // and `at` itself must be returned, not a copy.
  function disk(stored: DraftEntry | null): RestoreDeps & { saved: string; stored: DraftEntry | null } {
    const at = {
      saved: 'saved',
      stored,
      readDraft: () => at.stored,
      clearDraft: () => {
        at.stored = null;
      },
      write: async (_path: string, content: string) => {
        at.saved = content;
      },
      readBack: async () => at.saved,
    };
    return at;
  }

  it('writes the newer of the stored and the offered draft, and clears it', async () => {
    const at = disk(entry('newer', 2));
    expect(await restoreDraft(at, entry('older', 1))).toEqual({
      kind: 'restored',
      content: 'newer',
      savedAt: 2,
    });
    expect(at).toMatchObject({ saved: 'newer', stored: null });
  });

  it('leaves a draft that was kept while it wrote', async () => {
    const at = disk(entry('first', 1));
    // Taken out before it is replaced, or the new function would call itself.
    const write = at.write;
    at.write = async (path, content) => {
      await write(path, content);
      at.stored = entry('second', 2);
    };
    await restoreDraft(at, entry('first', 1));
    expect(at.stored?.content).toBe('second');
  });

  it('keeps the draft when the write fails', async () => {
    const at = disk(entry('words', 1));
    at.write = () => Promise.reject(Object.assign(new Error('full'), { status: 507 }));
    expect(await restoreDraft(at, at.stored!)).toEqual({ kind: 'failed', status: 507, message: 'full' });
    expect(at.stored?.content).toBe('words');
  });

  it('asks once, however many windows open the page', async () => {
    const at = disk(entry('words', 1));
    const settle = vi.fn((draft: DraftEntry) => restoreDraft(at, draft));
    // Two equal entries, not one object twice: joining must not depend on identity.
    const first = settleDraftOnce(entry('words', 1), settle);
    const second = settleDraftOnce(entry('words', 1), settle);
    expect([first.joined, second.joined]).toEqual([false, true]);
    expect(await second.outcome).toBe(await first.outcome);
    expect(settle).toHaveBeenCalledOnce();
  });
});

/** A device with room for so many drafts. */
async function fullShelf(room: number): Promise<DraftShelf> {
  const shelf = await openDraftShelf();
  return {
    ...shelf,
    put: async (draft) => {
      // Counts drafts of other pages only, so a page that is already there can be written again.
      // The count and the write are two steps, so tests let earlier drafts settle before the one
      // that must be refused.
      const others = (await shelf.all()).filter((other) => other.filePath !== draft.filePath);
      if (others.length >= room) throw new DOMException('Full', 'QuotaExceededError');
      await shelf.put(draft);
    },
  };
}
