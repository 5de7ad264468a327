// Word files as document pages. It takes a while, so it is a job that is asked how far it has come.
import { randomBytes } from 'node:crypto';
import { baseName, parentRel } from '#shared/files/local-key.ts';
import type { DocConversion, DocConversionRoutes } from '#shared/service/conversions.ts';
import { convertInWorker } from '../../sheets/in-worker.ts';
import type { LocalStore } from '../../workspace/local-store.ts';
import { failure, json, notFound } from '../answers.ts';
import type { TableFor } from '../api-call.ts';

/** Those of the last hours; a page is asked for right after it was made. */
const MOST_JOBS = 50;
const LOCKED = 'This file has a password. Open it in Word, take the password off, save it and try again.';

/** Files are read `inTurn`, where many people may ask for them: a small one can take gigabytes. */
export function documentRoutes(
  store: LocalStore,
  log: (line: string) => void,
  inTurn: <T>(work: () => Promise<T>) => Promise<T> = (work) => work(),
): TableFor<DocConversionRoutes> {
  // Kept in memory only: after a restart, the id of an earlier job is answered 404.
  const jobs = new Map<string, DocConversion>();

  // Reports by changing `job` in place. It is the same object that the map holds, so whoever asks
  // sees each step at once.
  async function convert(rel: string, job: DocConversion): Promise<void> {
    const title = baseName(rel).replace(/\.docx$/i, '');
    // Both are functions, called again right before each read or write: the conversion may wait
    // for its turn and then run for long, so a place looked up once at the start could be out of
    // date.
    const folderNow = store.following(parentRel(rel));
    const fileNow = store.following(rel);
    // Eight random hex digits, so that two conversions beside each other, which share one media
    // folder, hardly get the same prefix.
    const mediaPrefix = `word-${randomBytes(4).toString('hex')}`;
    // Only reading and converting take a turn. The writing below happens after it, so the next
    // file needn't wait for that.
    const made = await inTurn(async () => {
      const { path } = await store.fileAt(fileNow());
      return convertInWorker('docx', { path, title, mediaPrefix });
    });
    const { html, pictures, leftOut, paragraphs, tables } = made;
    // One more than the pictures, for the page itself: with 3 pictures the total is 4, the loop
    // brings `done` to 3, and the written page makes it 4.
    Object.assign(job, { phase: 'writing', total: pictures.length + 1 });
    for (const { name, bytes } of pictures) {
      const folder = folderNow();
      await store.createFile(folder ? `${folder}/media` : 'media', name, { content: bytes });
      job.done++;
    }
    // Written last, when its pictures are in place. The name may differ from the title if that is
    // taken, so the path below comes from `page.rel`.
    const page = await store.createFile(folderNow(), `${title}.html`, {
      ensureUnique: true,
      uniqueStyle: 'paren',
      content: html,
    });
    Object.assign(job, { phase: 'done', done: job.total, path: store.keyOf(page.rel), leftOut });
    log(
      `[local-api] convert-to-doc ${paragraphs} paragraph(s) ${tables} table(s) ${pictures.length} picture(s)`,
    );
  }

  return {
    async 'POST /files/convert-to-doc'(call) {
      const rel = store.relOf(call.json().path);
      if (!/\.docx$/i.test(rel)) return failure(400, 'Only Word files (DOCX) can be converted');
      if ((await store.stat(rel))?.type !== 'file') return notFound();
      const jobId = randomBytes(12).toString('hex');
      const job: DocConversion = { phase: 'reading', done: 0, total: 0 };
      // Stored before the work starts, so the id can be asked for as soon as the answer arrives.
      jobs.set(jobId, job);
      // A map keeps the order of insertion, so the first key is the oldest job: the 51st pushes
      // out the 1st. Its conversion runs on, but its id is answered 404 from then on.
      if (jobs.size > MOST_JOBS) jobs.delete(jobs.keys().next().value!);
      // Not awaited, so the answer goes out at once. The `catch` must stay: a failure would
      // otherwise be an unhandled rejection, and the job would show its last phase for good.
      convert(rel, job).catch((error) => {
        log(`[local-api] convert-to-doc failed: ${String(error).slice(0, 120)}`);
        const isLocked = error instanceof Error && error.name === 'LockedDocx';
        Object.assign(job, { phase: 'error', error: isLocked ? LOCKED : 'This file could not be converted.' });
      });
      return json(202, { jobId });
    },
    async 'GET /files/convert-to-doc/*'(_, id) {
      const job = jobs.get(id);
      return job ? json(200, job) : notFound();
    },
  };
}
