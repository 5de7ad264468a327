// The display face has Latin letters only. Whatever else is in a name reads better in the system's own face as a whole.

const OUTSIDE = /[^\u0000-\u024f\u2000-\u206f\u20a0-\u20cf]/;

export function needsSystemFace(...texts: string[]): boolean {
  return texts.some((text) => OUTSIDE.test(text));
}
