// The texts that telemetry may carry: names of kinds, places, ids and shaped addresses. What people write has spaces,
// commas, at signs or letters of other alphabets, and never gets through.

/** Stands for a text that may not leave. */
export const UNKNOWN = 'unknown';

export function labelOr<T>(text: unknown, otherwise: T): string | T {
  return typeof text === 'string' && LABEL.test(text) ? text : otherwise;
}

/** An id of a page, a workspace or an element; a path, which holds names, is none. */
export function idOr<T>(text: unknown, otherwise: T): string | T {
  return typeof text === 'string' && ID.test(text) ? text : otherwise;
}

const LABEL = /^[\w.:/*~-]{1,120}$/;
const ID = /^[\w:-]{1,64}$/;
