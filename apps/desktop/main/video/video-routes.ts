// The requests for films of slides, pages and pictures, answered on this computer.
import { leafOf } from '#shared/files/drive-path.ts';
import { SLIDES_VIDEO_ROUTE } from '#shared/motion/video/video-routes.ts';
import { NoWindow } from '../../platform/host.ts';
import { errorAnswer, json, type LocalApiAnswer, notFound, savedAs } from '../local-api/answers.ts';
import type { ApiCall, RouteTable } from '../local-api/api-call.ts';
import { fileAnswer } from '../local-api/file-answer.ts';
import type { LocalStore } from '../workspace/local-store.ts';
import type { LocalVideo } from './local-video.ts';
import { VideoProblem } from './sources.ts';

/**
 * By the code of a VideoProblem. A code that isn't listed gets no answer of its own: the plan
 * route throws its error on.
 */
const PROBLEMS: Readonly<Record<string, [status: number, message: string]>> = {
  empty: [400, 'There is nothing to show'],
  source_gone: [404, 'One of the files is gone'],
  render_failed: [422, "One of the pages can't be shown in a video"],
};

export function videoRoutes(video: LocalVideo, store: Pick<LocalStore, 'relOf' | 'fileAt'>): RouteTable {
  const below = (method: string, path: string) => `${method} ${SLIDES_VIDEO_ROUTE}/${path}`;

  async function answerJob({ header }: ApiCall, rest: string): Promise<LocalApiAnswer> {
    // "7/captions" gives the id "7" and the part "captions"; anything after a second slash is not
    // found.
    const [id = '', part, ...more] = rest.split('/');
    const job = video.jobs.get(id);
    if (!job || more.length) return notFound();
    // The state is told for a job in any state, while captions and file are not found until it is
    // done.
    if (!part) return json(200, video.status(job));
    if (job.state !== 'done' || !job.result) return notFound();
    if (part === 'captions') {
      // A film without captions still answers 200, with an empty body.
      const headers = { 'Content-Type': 'text/vtt; charset=utf-8', 'Cache-Control': 'no-store' };
      return { status: 200, headers, body: job.captions ?? '' };
    }
    if (part !== 'file') return notFound();
    // The result holds a path, which the store turns into one relative to the workspace before it
    // looks the file up. The name for saving is only the last part of that, and its headers come
    // last so that they win over those of the file.
    const rel = store.relOf(job.result.path);
    const answer = await fileAnswer({ ...(await store.fileAt(rel)), name: rel }, header);
    return { ...answer, headers: { ...answer.headers, ...savedAs(leafOf(rel)) } };
  }

  return {
    [below('GET', 'limits')]: async () => json(200, video.limits()),
    [below('POST', 'plan')]: async (call) => {
      try {
        return json(200, await video.plan(call.json()));
      } catch (error) {
        // NoWindow is no VideoProblem and has no code, so it is answered before the table is
        // asked.
        if (error instanceof NoWindow)
          return errorAnswer(503, 'This needs Chrome, Edge or Chromium on this computer', {
            code: 'no_browser',
          });
        // Any other error, or a code that isn't in the table, leaves status undefined and is
        // thrown on. 'source_gone' gives 404 with its message.
        const [status, message] = (error instanceof VideoProblem && PROBLEMS[error.code]) || [];
        if (!status) throw error;
        return errorAnswer(status, message!, { code: (error as VideoProblem).code });
      }
    },
    [below('POST', 'audition')]: (call) => video.audition(call.json()),
    [below('POST', 'jobs')]: async (call) => video.start(call.json()),
    [below('GET', 'jobs/*')]: answerJob,
    [below('POST', 'jobs/*')]: async (_call, rest) => {
      const [id = '', action] = rest.split('/');
      const job = video.jobs.get(id);
      if (!job || action !== 'cancel') return notFound();
      // This only gives the signal: the job stays in the map, and its state can still be asked for
      // afterwards.
      job.ctl.abort();
      return json(200, video.status(job));
    },
  };
}
