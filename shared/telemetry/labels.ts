// The texts that telemetry may carry: names of kinds and places, ids, and paths reduced to their shape. What people
// write has spaces, commas, at signs or letters of other alphabets, and never gets through.
import { shapeStoredPath } from './address-shapes.ts';

/** Stands for a text that may not leave. */
export const UNKNOWN = 'unknown';

export function labelOr<T>(text: unknown, otherwise: T): string | T {
  return typeof text === 'string' && LABEL.test(text) ? text : otherwise;
}

/** An id of a page, a workspace or an element; a path, which holds names, is none. */
export function idOr<T>(text: unknown, otherwise: T): string | T {
  return typeof text === 'string' && ID.test(text) ? text : otherwise;
}

/** A label as it is, a path of the app as its shape, and "unknown" for anything else. */
export function shapedText(text: string): string {
  if (!text.startsWith('/')) return text === '' ? text : labelOr(text, UNKNOWN);
  const shape = shapeStoredPath(text);
  return SHAPE.test(shape) ? shape : UNKNOWN;
}

const LABEL = /^[\w.:~-]{1,120}$/;
const ID = /^[\w:-]{1,64}$/;
const SHAPE = /^[\w./:*~-]+$/;
