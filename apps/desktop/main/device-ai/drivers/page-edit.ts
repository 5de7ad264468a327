// Has this computer's own model edit a page, from the request to the page in its file.
import {
  type InlineEditStart,
  PAGE_EDIT_PROMPT,
  PAGE_EDIT_ROUTE,
  type PageEditBegun,
  type PageEditFinish,
  type PageEditFinished,
  type PageEditProgress,
} from '#shared/page/making/page-edit-job.ts';
import { scanBlocks, withoutOpeningFence } from '#shared/page/patch/patch-reply.ts';
import { type DrivenJob, type DriverTools, writtenFor } from './driven-job.ts';

/** Answers once the job has begun, and fails when it can't. */
export async function drivePageEdit(
  start: InlineEditStart,
  { post, generate }: DriverTools,
): Promise<DrivenJob> {
  const step = (path: string, body: object) => post(`${PAGE_EDIT_ROUTE}/device/${path}`, body);
  // A failure here rejects the call itself, as there is no job yet that could hold the error.
  const { jobId, vars, user } = (await step('begin', start)) as PageEditBegun;
  const finish = (body: PageEditFinish) => step(`${jobId}/finish`, body) as Promise<PageEditFinished>;

  async function write(): Promise<void> {
    let text = '';
    // Counted anew at each report from the latest text; a block that is still being written
    // doesn't count.
    const progress = (): PageEditProgress => ({
      edits: scanBlocks(withoutOpeningFence(text)).blocks.length,
      phase: 'writing',
    });
    // `onText` brings the whole text so far, so it replaces `text` and isn't appended.
    const written = await writtenFor(
      () => step(`${jobId}/progress`, progress()),
      (signal) => generate({ prompt: PAGE_EDIT_PROMPT, vars, user, signal, onText: (soFar) => (text = soFar) }),
    );
    const finished = await finish(written);
    if (!('save' in finished)) return;
    const { pagePath, content } = finished.save;
    // The `jobId` goes along so that the save can be told to belong to this job. A failed save
    // becomes `false` instead of throwing, so `done` is reported either way.
    const saved = await post(`/files/${encodeURIComponent(pagePath)}`, { content, jobId }).then(
      () => true,
      () => false,
    );
    await step(`${jobId}/done`, { saved });
  }

  // Not awaited, so the caller has the `jobId` while the model writes. If a step throws, the job
  // is ended with an error once; should that fail too, it is swallowed, and `ended` still
  // resolves.
  const ended = write()
    .catch(() => finish({ error: 'device' }))
    .then(
      () => {},
      () => {},
    );
  return { jobId, ended };
}
