import { withoutLeadIn } from '../model-talk.ts';

const LONGEST = 4000;

/** The new words alone, out of a reply that may wrap them in a fence, a label, quotes or marks. */
export function cleanWordsReply(reply: unknown): string {
  let words = withoutLeadIn(String(reply ?? ''))
    .trim()
    .replace(/^```[a-z]*[ \t]*(?:\n|$)/i, '')
    .replace(/\n?```$/, '')
    .trim()
    .replace(/^(?:new words|replacement|answer):\s*/i, '');
  words =
    /^<span\b[^>]*\sdata-lx-ai-range\b[^>]*>((?:(?!<\/?span\b)[\s\S])*)<\/span>$/i.exec(words)?.[1]?.trim() ??
    words;
  if (words.length > 1 && /^["'“‘«][\s\S]*["'”’»]$/.test(words)) words = words.slice(1, -1).trim();
  return words
    .replace(/^\[\[\s*/, '')
    .replace(/\s*\]\]$/, '')
    .trim()
    .replace(/<([a-z][\w-]*)\s+>/gi, '<$1>')
    .replace(/(?<![\w*])\*\*(?=\S)([^*\n]*[^*\s])\*\*(?![\w*])/g, '<b>$1</b>')
    .slice(0, LONGEST);
}
