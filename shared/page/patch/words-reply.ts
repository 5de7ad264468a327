import { unquoted, withoutLeadIn } from '../model-talk.ts';

const LONGEST = 4000;
const LIST = /^\s*[^\n]*[:：][ \t\r]*\n(?:[-*•]|\d+[.)])\s/;

/** The new words alone, out of a reply that may wrap them in a fence, a label, quotes or marks. Quotes that the old words had stay. */
export function cleanWordsReply(reply: unknown, old = ''): string {
  const said = String(reply ?? '');
  // "We need:" belongs to the list below it.
  let words = (LIST.test(said) ? said : withoutLeadIn(said, old))
    .trim()
    .replace(/^```[a-z]*[ \t]*(?:\n|$)/i, '')
    .replace(/\n?```$/, '')
    .trim()
    .replace(/^(?:new words|replacement|answer):\s*/i, '');
  words =
    /^<span\b[^>]*\sdata-lx-ai-range\b[^>]*>((?:(?!<\/?span\b)[\s\S])*)<\/span>$/i.exec(words)?.[1]?.trim() ??
    words;
  if (unquoted(old.trim()) === old.trim()) words = unquoted(words);
  return words
    .replace(/^\[\[\s*/, '')
    .replace(/\s*\]\]$/, '')
    .trim()
    .replace(/<([a-z][\w-]*)\s+>/gi, '<$1>')
    .replace(/(?<![\w*])\*\*(?=\S)([^*\n]*[^*\s])\*\*(?![\w*])/g, '<b>$1</b>')
    .slice(0, LONGEST);
}
