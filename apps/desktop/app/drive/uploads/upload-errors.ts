// What goes wrong with an upload: which failures pass by themselves, and how the others are told to people.

import { NO_ANSWER } from '../../core/service/api-client.ts';
import { classifyNetworkError } from '../../core/service/network-error.ts';

/** The service refused a request, or its answer never came. */
export class UploadHttpError extends Error {
  override name = 'UploadHttpError';
  readonly status: number;

  constructor(status: number, message: string) {
    super(message);
    this.status = status;
  }
}

/** The person stopped the upload. That is no failure. */
export class UploadStoppedError extends Error {
  override name = 'UploadStoppedError';

  constructor() {
    super('The upload was stopped');
  }
}

const PASSING_STATUSES = [NO_ANSWER, 408, 425, 429, 502, 503, 504];

/** May the same request succeed a little later? */
export function isTransientUploadError(error: unknown): boolean {
  if (error instanceof UploadHttpError) return PASSING_STATUSES.includes(error.status);
  return classifyNetworkError(error).transient;
}

/** The service answers its refusals as JSON: people get the sentence in it. */
export function readableUploadError(text: string | null | undefined): string {
  const trimmed = text?.trim() ?? '';
  const start = trimmed.indexOf('{');
  if (start === -1) return trimmed;
  try {
    const { message } = JSON.parse(trimmed.slice(start));
    const said = Array.isArray(message) ? message.join(', ') : message;
    return (typeof said === 'string' && said.trim()) || trimmed;
  } catch {
    return trimmed;
  }
}
