// What goes into the local API and what comes out of it. Answers have the hosted service's shapes, so that the
// same app runs on both.
import { STATUS_CODES } from 'node:http';

/** The document frame that a request comes from: it may reach its own folder only. */
export interface RequestingFrame {
  id: string;
  docRel: string;
  folderRel: string;
}

export interface LocalApiRequest {
  method: string;
  /** Its path begins "/api/v1"; the host plays no part. */
  url: URL;
  body?: Uint8Array | null;
  /** The request's own headers, names in lower case. `range` and `content-type` are read. */
  headers?: { range?: string; 'content-type'?: string };
  /** "device" marks the main process's own steps. No request of a window may carry it. */
  origin?: 'device';
  /** Present when a document asks, absent when the app does. */
  capability?: RequestingFrame;
}

export interface LocalApiAnswer {
  status: number;
  headers: Record<string, string>;
  /** A stream holds an open file: read it to its end or cancel it. `new Response(body)` does so. */
  body: string | Uint8Array<ArrayBuffer> | ReadableStream<Uint8Array<ArrayBuffer>> | null;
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

export function json(status: number, value: unknown): LocalApiAnswer {
  return {
    status,
    headers: { 'Content-Type': 'application/json; charset=utf-8', 'Cache-Control': 'no-store' },
    body: JSON.stringify(value),
  };
}

export function errorAnswer(
  status: number,
  message: string,
  more: Record<string, unknown> = {},
): LocalApiAnswer {
  return json(status, { statusCode: status, message, error: STATUS_CODES[status], ...more });
}

export function noContent(): LocalApiAnswer {
  return { status: 204, headers: {}, body: null };
}
