/*
 * Runs the upload queue against a test service that takes the place of `fetch` and can spoil each
 * request with a fault of the test's choosing. Time is faked, and `window` and `navigator` are
 * plain objects, so that a test decides when a delay ends, the connection goes or a file is
 * dropped. A typical test queues files, lets `finished` move the clock until each job is over, and
 * compares what the service holds with what was sent. The job list belongs to the queue's modules
 * and outlives a test, so each test has to leave its jobs in a state that can be cleared.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FILE_DROP_EVENT } from '../../core/window-events.ts';
import { folderLater, holdUploads } from './moving-folders.ts';
import { waitForOnline } from './resilient-step.ts';
import { type LineFault, type TestService, testService } from './test-service.ts';
import { readableUploadError } from './upload-errors.ts';
import { landedPath, moveUploads } from './upload-file.ts';
import { addUploads, CHUNK_SIZE, type UploadJob, uploadJobs } from './upload-jobs.ts';
import { scheduleUploadComplete, UPLOAD_COMPLETE_THROTTLE_MS } from './upload-news.ts';
import {
  clearUploads,
  installUploadQueue,
  processQueue,
  queueUploads,
  retryUploads,
  stopUploads,
  stopUploadsInto,
} from './upload-queue.ts';

/**
 * Changed in place by the tests: the stubbed `navigator` is this very object, so a new `onLine` is
 * seen at once.
 */
const line = { onLine: true };
/**
 * One event target for all tests. A listener that isn't taken off would hear the events of later
 * tests, which is why they call `end()` or remove their own.
 */
const page = new EventTarget();

beforeEach(() => {
  vi.useFakeTimers();
  line.onLine = true;
  vi.stubGlobal('navigator', line);
  vi.stubGlobal('window', page);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => {
  // Takes away only jobs that are over. One left pending would stay in the list and be sent by the
  // next test's run.
  clearUploads();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test.each([1, 2, 3, 4, 5, 6])('over bad line %i every file is there once, byte for byte', async (seed) => {
  const random = randomFrom(seed);
  // `none` stands three times among eight, so on average five requests in eight go wrong.
  const faults: LineFault[] = ['lost', 'answer-lost', 'twice', 'late', 'busy', 'none', 'none', 'none'];
  const service = connect(
    () => faults[Math.floor(random() * faults.length)]!,
    (name) => (name === 'virus.exe' ? 'Programs are not taken here' : null),
  );
  // The edges of cutting into chunks: nothing at all, one byte, exactly one chunk, and one byte
  // more, which takes a second chunk.
  const sizes = [0, 1, CHUNK_SIZE, CHUNK_SIZE + 1, 40, 40];
  const files = sizes.map((size, n) => fileOf(`f${n}.bin`, size, random));
  // The refused file goes second, so that the five behind it show that a failure doesn't hold up
  // the queue.
  queueUploads([files[0]!, fileOf('virus.exe', 9, random), ...files.slice(1)], 'ws/In');
  await finished();

  // Equal lists also rule out a second copy under a free name, which a repeated request could
  // leave behind.
  expect([...service.files.keys()].sort()).toEqual(files.map(({ name }) => `ws/In/${name}`));
  for (const file of files) {
    const sent = Buffer.from(await file.arrayBuffer());
    expect(sent.equals(service.files.get(`ws/In/${file.name}`)!), file.name).toBe(true);
  }
  expect(failures()).toEqual([['virus.exe', 'Programs are not taken here']]);
});

test('a file whose name is taken lands under a free one', async () => {
  // `once` is declared below, which works because this function isn't called before the first
  // request.
  const service = connect((request) => (request.endsWith('/complete') ? once('answer-lost') : 'none'));
  const once = onlyOnce();
  service.files.set('ws/In/a.txt', new Uint8Array(3));
  const [job] = queueUploads([new File(['new words'], 'a.txt')], 'ws/In');
  await finished();
  // Two files, the old one and the new: asking again after the lost answer has not stored a third.
  expect([job!.status, landedPath(job!), service.files.size]).toEqual(['complete', 'ws/In/a (2).txt', 2]);
});

test('a file that was there before isn’t taken for the new one when the service has forgotten the upload', async () => {
  const once = onlyOnce();
  const service = connect((request) => {
    // The first completion is lost and the service forgets its uploads with it, so asking after
    // the old upload can't settle whether the file arrived.
    if (request.endsWith('/complete') && once('lost') === 'lost') service.forgetUploads();
    return 'none';
  });
  // Same name and same length, eight bytes each: only the content tells the old file from the new
  // one.
  service.files.set('ws/In/prices.csv', new TextEncoder().encode('tea,2.50'));
  const [job] = queueUploads([new File(['tea,3.50'], 'prices.csv')], 'ws/In');
  await finished();
  const landed = service.files.get(landedPath(job!));
  expect([job!.status, new TextDecoder().decode(landed)]).toEqual(['complete', 'tea,3.50']);
});

test('without a connection an upload waits, and ends by itself when it is back', async () => {
  const once = onlyOnce();
  const service = connect((request) => {
    // The line drops at the first chunk after `a.txt` is stored. On the next chunk `once` answers
    // `none`, which leaves the line up for good.
    if (request.endsWith('/chunk') && service.files.size === 1) line.onLine = once('lost') === 'none';
    return line.onLine ? 'none' : 'lost';
  });
  queueUploads([new File(['a'], 'a.txt'), new File(['b'], 'b.txt')], 'ws');
  // A whole hour offline must not turn waiting into a failure.
  await vi.advanceTimersByTimeAsync(3_600_000);
  expect(uploadJobs().map(({ status }) => status)).toEqual(['complete', 'reconnecting']);
  line.onLine = true;
  page.dispatchEvent(new Event('online'));
  // Answers the promise of the run that is still going, so this waits for its end.
  await processQueue();
  expect([...service.files.keys()]).toEqual(['ws/a.txt', 'ws/b.txt']);
});

test('stopped uploads go on where they stood', async () => {
  const requests: string[] = [];
  const service = connect((request) => {
    requests.push(request);
    // The third request is the second chunk of `big.bin`; it hangs, so that stopping meets a file
    // that is half sent.
    return request.endsWith('/chunk') && requests.length === 3 ? 'late' : 'none';
  });
  queueUploads([fileOf('big.bin', 2 * CHUNK_SIZE, Math.random), new File(['b'], 'b.txt')], 'ws');
  await vi.advanceTimersByTimeAsync(1_000);
  // Not awaited yet: it settles when the run has ended, and timers on the way there move only when
  // the clock is moved below.
  const stopping = stopUploads();
  await vi.advanceTimersByTimeAsync(60_000);
  await stopping;
  expect(uploadJobs().map(({ status, error }) => [status, error])).toEqual(
    Array(2).fill(['stopped', undefined]),
  );

  requests.length = 0;
  void retryUploads();
  await finished();
  // One chunk of two goes out again: the status tells which one the service already has.
  expect(requests.filter((request) => request.includes('/1/'))).toEqual([
    'GET /uploads/1/status',
    'POST /uploads/1/chunk',
    'POST /uploads/1/complete',
  ]);
  expect([...service.files.keys()]).toEqual(['ws/big.bin', 'ws/b.txt']);
});

// A `relPath` keeps all its folders, while a path from the folder picker loses its first:
// `Top/x/y/a.txt` goes to `x/y`. Slashes at the ends and the question mark are dropped.
test.each([
  [{ relPath: 'Site/notes/a.txt' }, 'ws/Docs///', 'ws/Docs/Site/notes'],
  [{ relPath: '/a.txt' }, 'ws/Docs', 'ws/Docs'],
  [{ relPath: 'Why?/a.txt' }, 'ws/Docs', 'ws/Docs/Why'],
  [{ picked: 'Top/x/y/a.txt' }, 'ws/Docs', 'ws/Docs/x/y'],
  [{ picked: 'Top/a.txt' }, 'ws/Docs', 'ws/Docs'],
])('%j for %s lands in %s', (paths: { relPath?: string; picked?: string }, destPath, folder) => {
  // The constructor of `File` can't set this property, so it is defined on the finished object.
  const file = Object.defineProperty(new File([], 'a.txt'), 'webkitRelativePath', {
    value: paths.picked ?? '',
  });
  const [job] = addUploads([paths.relPath ? { file, relPath: paths.relPath } : file], destPath);
  expect([job!.destPath, job!.totalChunks]).toEqual([folder, 0]);
  // `addUploads` starts no run, and a pending job can't be cleared; as a stopped one it goes away
  // after the test.
  job!.status = 'stopped';
});

test('files that are added during a run join it', async () => {
  const service = connect(() => 'none');
  queueUploads([new File(['a'], 'a.txt')], 'ws');
  const run = processQueue();
  queueUploads([new File(['b'], 'b.txt')], 'ws');
  // The same promise, not a second run: the queue looks for a pending job anew after each file and
  // so finds `b.txt`.
  expect(processQueue()).toBe(run);
  await run;
  expect([...service.files.keys()]).toEqual(['ws/a.txt', 'ws/b.txt']);
});

test('a folder that is renamed while its files arrive gets the rest of them, too', async () => {
  const service = connect(() => 'none');
  const names = ['a.txt', 'b.txt', 'c.txt'];
  const jobs = queueUploads(
    names.map((name) => ({ file: new File([name], name), relPath: `Fair/${name}` })),
    'ws',
    'ws/Fair',
  );
  // The run is already past its first wait, so `a.txt` still goes out; the hold catches it before
  // `b.txt`.
  const goOn = holdUploads();
  await vi.advanceTimersByTimeAsync(1_000);
  expect([...service.files.keys()]).toEqual(['ws/Fair/a.txt']);
  moveUploads('ws/Fair', 'ws/Market');
  goOn();
  await finished();
  // The first file stays under its old path here because nobody renames the folder at the test
  // service. The jobs below do follow, the finished one included.
  expect([...service.files.keys()].slice(1)).toEqual(['ws/Market/b.txt', 'ws/Market/c.txt']);
  expect(jobs.map(landedPath)).toEqual(names.map((name) => `ws/Market/${name}`));
  expect(jobs[0]!.intendedFolderPath).toBe('ws/Market');
});

test('what is still being read when its folder gets another name goes there, with its empty folders', async () => {
  const service = connect(() => 'none');
  const made: string[] = [];
  // `push` answers the new length, so this notes the folder and reports success in one go.
  const createFolder = async (parent: string, name: string) => ({
    success: made.push(`${parent}/${name}`) > 0,
  });
  Object.assign(page, { veskarune: { createFolder } });
  const end = installUploadQueue();
  // Taken before the first renaming, so `folderNow()` below answers `ws/Market`. The second
  // renaming then meets files and folders that are queued but held.
  const folderNow = folderLater('ws/Fair');
  moveUploads('ws/Fair', 'ws/Market');
  const files = [new File(['a'], 'a.txt')];
  const goOn = holdUploads();
  const detail = { files, emptyFolders: ['maps', 'plans'], destPath: folderNow() };
  page.dispatchEvent(new CustomEvent(FILE_DROP_EVENT, { detail }));
  await vi.advanceTimersByTimeAsync(100);
  moveUploads('ws/Market', 'ws/Bazaar');
  goOn();
  await finished();
  expect([[...service.files.keys()], made]).toEqual([
    ['ws/Bazaar/a.txt'],
    ['ws/Bazaar/maps', 'ws/Bazaar/plans'],
  ]);
  end();
});

test('a folder that is deleted while its files arrive isn’t made anew by the rest of them', async () => {
  const service = connect((request) => (request.endsWith('/1/chunk') ? 'late' : 'none'));
  const send = (folder: string, ...names: string[]) =>
    queueUploads(
      names.map((name) => new File([name], name)),
      folder,
    );
  send('ws/Fair/maps', 'a.txt', 'b.txt');
  // Begins with the same letters as `ws/Fair` but isn't inside it, so it has to arrive.
  send('ws/Fairs', 'c.txt');
  await vi.advanceTimersByTimeAsync(1_000);
  // Meets both cases: `a.txt` is broken off in the middle of its chunk, `b.txt` is stopped before
  // it began.
  stopUploadsInto('ws/Fair');
  await finished();
  expect([...service.files.keys()]).toEqual(['ws/Fairs/c.txt']);
  void retryUploads();
  await finished();
  expect(service.files.size).toBe(3);
});

test('the window stays while files are under way', async () => {
  connect(() => 'none');
  const end = installUploadQueue();
  // `dispatchEvent` answers false when a listener has prevented the default, which here means that
  // the window stays.
  const mayLeave = () => page.dispatchEvent(new Event('beforeunload', { cancelable: true }));
  const detail = { files: [new File(['a'], 'a.txt')], destPath: 'ws' };
  page.dispatchEvent(new CustomEvent('veskarune:file-drop', { detail }));
  expect(mayLeave()).toBe(false);
  await finished();
  // `finished` looks at the jobs only, and the last one is complete shortly before the run itself
  // ends. Until then the window would still be kept.
  await processQueue();
  expect([mayLeave(), uploadJobs()[0]!.destPath]).toEqual([true, 'ws']);
  end();
});

test('folders that received files are announced at most once in a while, all of them each time', async () => {
  // Lets a whole period pass first, so that an announcement from an earlier test can't delay this
  // one.
  await vi.advanceTimersByTimeAsync(UPLOAD_COMPLETE_THROTTLE_MS);
  const heard: string[][] = [];
  const hear = (event: Event): void => void heard.push((event as CustomEvent).detail.destinations);
  page.addEventListener('veskarune:upload-complete', hear);
  scheduleUploadComplete(new Set(['ws/a']));
  await vi.advanceTimersByTimeAsync(100);
  scheduleUploadComplete(new Set(['ws/a', 'ws/b']));
  expect(heard).toEqual([['ws/a']]);
  await vi.advanceTimersByTimeAsync(UPLOAD_COMPLETE_THROTTLE_MS - 100);
  // The second announcement names `ws/a` again: each carries the full set it was given, not just
  // what is new.
  expect(heard).toEqual([['ws/a'], ['ws/a', 'ws/b']]);
  page.removeEventListener('veskarune:upload-complete', hear);
});

test('a parked upload can be woken before the connection is reported back', async () => {
  // `onLine` stays false to the end, so it is the wake event alone that ends the wait.
  line.onLine = false;
  const waiting = waitForOnline(new AbortController().signal);
  page.dispatchEvent(new Event('veskarune:upload-wake'));
  await waiting;
});

test.each([
  ['HTTP 400 {"message":["a","b"]}', 'a, b'],
  ['  Not enough room ', 'Not enough room'],
  ['odd {text', 'odd {text'],
  [undefined, ''],
])('%j is told as "%s"', (text, told) => {
  expect(readableUploadError(text)).toBe(told);
});

function connect(...plan: Parameters<typeof testService>): TestService {
  const service = testService(...plan);
  vi.stubGlobal('fetch', (...args: Parameters<typeof fetch>) => service.fetch(...args));
  return service;
}

/** Lets time pass until no upload is under way. */
async function finished(): Promise<void> {
  // `reconnecting` isn't among these: a test that leaves an upload offline must not call this, or
  // it loops until the test times out.
  const isOver = ({ status }: UploadJob): boolean => ['complete', 'error', 'stopped'].includes(status);
  while (!uploadJobs().every(isOver)) await vi.advanceTimersByTimeAsync(1_000);
}

function failures(): string[][] {
  const failed = uploadJobs().filter(({ status }) => status === 'error');
  return failed.map(({ file, error }) => [file.name, readableUploadError(error)]);
}

/**
 * The first call uses the fault up, whatever it is for. Callers therefore test the request first
 * and call this only for the one they mean.
 */
function onlyOnce(): (fault: LineFault) => LineFault {
  let isFirst = true;
  return (fault) => {
    const happens = isFirst ? fault : 'none';
    isFirst = false;
    return happens;
  };
}

function fileOf(name: string, size: number, random: () => number): File {
  // Storing into a byte array drops the fraction, so values from 0 up to just under 256 become 0
  // to 255.
  const bytes = new Uint8Array(size).map(() => random() * 256);
  return new File([bytes], name);
}

/**
 * The same seed gives the same numbers, so a run that fails can be repeated with its bytes and
 * faults.
 */
function randomFrom(seed: number): () => number {
  let state = seed * 2654435761;
  return () => {
    state = (Math.imul(state ^ (state >>> 15), 2246822519) + 0x9e3779b9) >>> 0;
    // The state is an unsigned 32-bit number, so the result is at least 0 and below 1, as with
    // `Math.random`.
    return state / 2 ** 32;
  };
}
