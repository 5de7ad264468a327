// A contractor's own tasks: they begin one, deliver links and files, write to staff, and send it. Nobody else's are there.
import { randomBytes } from 'node:crypto';
import { DONE_STATUSES, type TaskStatus, type TaskWorkRoutes } from '#shared/service/partners/contractors.ts';
import type { PersonsCall, RoutesFor } from '../../serving/area.ts';
import { refusal } from '../../serving/refusal.ts';
import { wholeText } from '../../serving/whole-text.ts';
import { partner } from '../partner-route.ts';
import type { StoredFiles } from '../stored-files.ts';
import { taskAnswer } from './contractor-answers.ts';
import type { ContractorRecords, KeptTask } from './contractor-records.ts';
import { webAddresses } from './read-application.ts';
import { readUploads } from './read-uploads.ts';

/** What contractors do with a task. */
const STEPS: Readonly<Record<string, { from: TaskStatus; to: TaskStatus }>> = {
  start: { from: 'OPEN', to: 'WORKING' },
  done: { from: 'WORKING', to: 'DONE' },
};

/**
 * The routes that change a task go through `workOn` first and hand its refusal on. Reading the
 * list doesn't, so somebody who is no longer ACTIVE still sees their tasks.
 */
export function taskRoutes(
  { contractors, jobs, tasks }: ContractorRecords,
  files: StoredFiles,
): RoutesFor<TaskWorkRoutes> {
  /** The task that the path names, if the person may still work on it. */
  const workOn = ({ person, param }: PersonsCall): KeptTask | Response => {
    const task = tasks.find(param('task'));
    // A missing task gives `undefined` here, which is nobody's id, so it gets the same answer as
    // somebody else's task. Below this line the task exists and is the person's own.
    if (task?.contractorId !== person.id) return refusal(404, 'There is no such task');
    return contractors.find(person.id)?.status === 'ACTIVE'
      ? task
      : refusal(409, 'You no longer work with us, so nothing here can be changed.');
  };

  return {
    'GET /contractor/tasks': partner(({ person }) => {
      // Built once per request, so that the jobs aren't searched again for each task.
      const jobOf = new Map(jobs.all.map((job) => [job.id, job]));
      return {
        tasks: tasks.all
          .filter(({ contractorId }) => contractorId === person.id)
          .map((task) => taskAnswer(task, jobOf.get(task.jobId))),
      };
    }),

    'PATCH /contractor/tasks/:task/result': partner(async (call) => {
      const task = workOn(call);
      if (task instanceof Response) return task;
      const given = await call.json();
      // Checked once the body is there, so a task that was sent while it was arriving is refused.
      if (DONE_STATUSES.includes(task.status))
        return refusal(409, 'This task has been sent. Ask in a comment if something has to change.');
      // A field that is left out keeps the stored files. The stored ones are also passed to
      // `readUploads` along with the new list.
      const resultUploads =
        given.resultUploads === undefined
          ? task.resultUploads
          : readUploads(call.person, given.resultUploads, task.resultUploads, files);
      if (resultUploads instanceof Response) return resultUploads;
      return tasks.change(task, { ...linksIn(given, task), resultUploads });
    }),

    'POST /contractor/tasks/:task/comments': partner(async (call) => {
      const task = workOn(call);
      if (task instanceof Response) return task;
      const body = wholeText((await call.json()).body, 5000);
      // Staff may send attachments without words; here there are none, so the text is required.
      if (!body) return refusal(400, 'Write something first.');
      const id = randomBytes(8).toString('hex');
      const createdAt = new Date().toISOString();
      return tasks.change(task, {
        comments: [...task.comments, { id, by: 'contractor', body, attachments: [], createdAt }],
      });
    }),

    'POST /contractor/tasks/:task/:action': partner(async (call) => {
      const task = workOn(call);
      if (task instanceof Response) return task;
      const action = call.param('action');
      // Inherited names such as `constructor` end here, and the lookup below may rely on finding a
      // step.
      if (!Object.hasOwn(STEPS, action)) return refusal(404, 'Not Found');
      const { from, to } = STEPS[action]!;
      const links = linksIn(await call.json(), task);
      if (task.status !== from) return refusal(409, 'This task has moved on meanwhile.');
      // Judges what would be stored, not just what was sent: a link saved earlier or one uploaded
      // file is enough, even if this request brings no links. Starting a task needs none of it.
      const isEmpty = [links.resultUrls, links.postUrls, task.resultUploads].every(
        ({ length }) => length === 0,
      );
      if (to === 'DONE' && isEmpty) return refusal(400, 'Add a link or a file first.');
      // The first start counts. A task that staff have reopened keeps its old `startedAt` when it
      // is sent again.
      return tasks.change(task, {
        ...links,
        status: to,
        startedAt: task.startedAt ?? new Date().toISOString(),
      });
    }),
  };
}

/** The links that were sent; those that weren't stay. */
function linksIn(given: Record<string, unknown>, { resultUrls, postUrls }: KeptTask) {
  // Only `undefined` means not sent. Any other value, `null` included, goes through `webAddresses`
  // and replaces the stored links.
  return {
    resultUrls: given.resultUrls === undefined ? resultUrls : webAddresses(given.resultUrls),
    postUrls: given.postUrls === undefined ? postUrls : webAddresses(given.postUrls),
  };
}
