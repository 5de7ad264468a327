// What a contractor sends about a task.
import type { ContractorTask, TaskDelivery, TaskFile } from '#shared/service/partners/contractors.ts';
import { ask } from '../../../core/service/ask.ts';
import { partnerRequest } from '../../kit/requests.ts';

export type TaskLinks = Omit<TaskDelivery, 'resultUploads'>;

/**
 * As the service has it at this moment. Links and files are sent as whole lists, so each begins with what has come from another
 * window or a phone meanwhile.
 */
export async function taskNow(shown: ContractorTask): Promise<ContractorTask> {
  const { tasks } = await ask('GET /contractor/tasks', {}, partnerRequest);
  return tasks.find(({ id }) => id === shown.id) ?? shown;
}

export function takeStep(task: string, action: 'start' | 'done', links: TaskLinks): Promise<unknown> {
  const { resultUrls, postUrls } = links;
  const options = { ...partnerRequest, noRetry: true, body: { resultUrls, postUrls } };
  return ask('POST /contractor/tasks/:task/:action', { task, action }, options);
}

export function saveDelivery(task: string, body: TaskDelivery): Promise<unknown> {
  return ask('PATCH /contractor/tasks/:task/result', { task }, { ...partnerRequest, body });
}

export function saveUploads(task: string, resultUploads: TaskFile[]): Promise<unknown> {
  return ask('PATCH /contractor/tasks/:task/result', { task }, { ...partnerRequest, body: { resultUploads } });
}

export function sendComment(task: string, body: string): Promise<unknown> {
  const options = { ...partnerRequest, noRetry: true, body: { body } };
  return ask('POST /contractor/tasks/:task/comments', { task }, options);
}
