// Has this computer's own model make an element for a placeholder, from the request to the markup that the page takes in.
import {
  ELEMENT_CREATE_ROUTE,
  type ElementBeginAnswer,
  type ElementFinishAnswer,
  type ElementFinishBody,
  type ElementJobInput,
} from '#shared/page/making/element-job.ts';
import { extractElement, scriptsOf } from '../../page-writing/elements/written-markup.ts';
import { asyncifyStrayAwaits } from '../../page-writing/mends/stray-awaits.ts';
import { type DrivenJob, type DriverTools, type ModelAsk, writtenFor } from './driven-job.ts';

export const MEND_PROMPT = 'element/mend';

/** Answers once the job has begun, and fails when it can't. */
export async function driveElementCreate(
  input: ElementJobInput,
  { post, generate }: DriverTools,
): Promise<DrivenJob> {
  const step = (path: string, body: object) => post(`${ELEMENT_CREATE_ROUTE}/device/${path}`, body);
  const { jobId, ...asked } = (await step('begin', input)) as ElementBeginAnswer;
  const finish = (body: ElementFinishBody) => step(`${jobId}/finish`, body) as Promise<ElementFinishAnswer>;
  const written = (ask: Omit<ModelAsk, 'signal'>) =>
    writtenFor(
      () => step(`${jobId}/progress`, {}),
      (signal) => generate({ ...ask, signal }),
    );

  /** The job may want the element as markup after all, and then its scripts mended: each once. */
  async function write(): Promise<void> {
    let body: ElementFinishBody = await written(asked);
    let answer = await finish(body);
    if ('markup' in answer) {
      body = { ...(await written({ ...answer.markup, user: asked.user })), markup: true };
      answer = await finish(body);
    }
    if (!('mend' in answer)) return;
    const mended = await written({ prompt: MEND_PROMPT, vars: {}, user: brokenScripts(body.reply ?? '') });
    await finish('reply' in mended ? { ...body, fix: mended.reply } : mended);
  }

  const ended = write()
    .catch(() => finish({ error: 'device' }))
    .then(
      () => {},
      () => {},
    );
  return { jobId, ended };
}

/** Each script that doesn't parse, with the reason before it. */
export function brokenScripts(reply: string): string {
  return scriptsOf(asyncifyStrayAwaits(extractElement(reply) ?? ''))
    .flatMap(({ full, error }) => (error ? [`<error>${error}</error>\n${full}`] : []))
    .join('\n\n');
}
