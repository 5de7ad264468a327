// What goes into the local API and what comes out of it. Answers have the hosted service's shapes, so that the
// same app runs on both.
import { STATUS_CODES } from 'node:http';

export interface LocalApiRequest {
  method: string;
  /** Its path begins "/api/v1"; the host plays no part. */
  url: URL;
  body?: Uint8Array | null;
  /** The request's own, for `Range`, `If-None-Match` and `Content-Type`. */
  headers?: Pick<Headers, 'get'>;
  /** "device" marks the main process's own steps. Never set it for a request that a window sent. */
  origin?: 'device';
  /** Present when a document asks, absent when the app does. */
  capability?: RequestingFrame;
}

/** The document that a request comes from: it may reach what is its own only. */
export interface RequestingFrame {
  id: string;
  docRel: string;
  folderRel: string;
}

/** `new Response(answer.body, answer)` is the same for a browser. `Said` is the value in its JSON; a refusal has none. */
export interface LocalApiAnswer<Said = unknown> {
  status: number;
  headers: Record<string, string>;
  /** A stream holds an open file: read it to its end or cancel it. */
  body: string | Uint8Array<ArrayBuffer> | ReadableStream<Uint8Array<ArrayBuffer>> | null;
  /** For the compiler alone: it is in no answer. */
  says?: Said;
}

/** A refusal on its way out: `handle` answers it in the service's error shape, `more` beside the usual fields. */
export class LocalHttpError extends Error {
  override name = 'LocalHttpError';
  readonly status: number;
  readonly more: Record<string, unknown>;

  constructor(status: number, message: string, more: Record<string, unknown> = {}) {
    super(message);
    this.status = status;
    this.more = more;
  }
}

export function json<Said>(status: number, value: Said): LocalApiAnswer<Said> {
  return {
    status,
    headers: { 'Content-Type': 'application/json; charset=utf-8', 'Cache-Control': 'no-store' },
    body: JSON.stringify(value),
  };
}

/** The header by which a file is saved under this name. Browsers of every age find one that they can use. */
export function savedAs(name: string): Record<'Content-Disposition', string> {
  const plain = name.replace(/[^ -~]|["\\]/g, '_');
  const whole = encodeURIComponent(name.toWellFormed());
  return { 'Content-Disposition': `attachment; filename="${plain}"; filename*=UTF-8''${whole}` };
}

export function errorAnswer(
  status: number,
  message: string,
  more: Record<string, unknown> = {},
): LocalApiAnswer<never> {
  return json(status, { statusCode: status, message, error: STATUS_CODES[status], ...more } as never);
}

/** The shape in which file, media and conversion routes refuse: a word or a sentence. */
export function failure(status: number, error: string): LocalApiAnswer<never> {
  return json(status, { success: false, error } as never);
}

export function notFound(): LocalApiAnswer<never> {
  return errorAnswer(404, 'Not Found');
}

/** A document asked for something that isn't its own. */
export function frameRefusal(): LocalApiAnswer<never> {
  return errorAnswer(403, "This page can't do that");
}

/** Asked of the cloud, which has no part in the workspace on this computer. */
export function privateModeRefusal(): LocalApiAnswer<never> {
  return errorAnswer(403, 'Not available in Private Mode', { code: 'private_mode' });
}
