import type { TextSplice } from '../text/text-merge.ts';

/** Without those that would change a script or a comment: what reads like a tag there is none. */
export function outsideScripts(text: string, splices: readonly TextSplice[]): TextSplice[] {
  if (splices.length === 0) return [];
  const stretches = text.matchAll(SCRIPT_OR_COMMENT).toArray();
  return splices.filter(
    ({ index: at }) => !stretches.some(({ 0: { length }, index }) => index < at && at < index + length),
  );
}

export const SCRIPT_OR_COMMENT = /<script\b.*?<\/script|<!--.*?-->/gis;
