/**
 * Whatever is said in the comments stands there in the person's name, and a page's own scripts could ask the service for it as the widget
 * does. So the shell sends it, which knows whether the person has pressed anything.
 */
import { onHostMessage, postToHostOr } from '../frame/host-link.ts';
import type { ServiceAnswer } from './service-access.ts';

export function installCommentChanges(): void {
  onHostMessage('comment:changed', ({ id, ok, status, data }) => {
    waiting.get(id)?.({ ok, status, data });
    waiting.delete(id);
  });
}

/** Fails when the shell can't be reached. */
export function changeComments(method: string, path: string, body: unknown): Promise<ServiceAnswer> {
  const id = crypto.randomUUID();
  return new Promise((resolve, reject) => {
    waiting.set(id, resolve);
    postToHostOr(reject, 'comment:change', { id, method, path, body });
  });
}

const waiting = new Map<string, (answer: ServiceAnswer) => void>();
