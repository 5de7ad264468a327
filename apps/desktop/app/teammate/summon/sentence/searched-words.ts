import { compile } from './compile.ts';

/** Of a sentence that sends, the words for the file, also before the name is there; of any other text, all of it. */
export function searchedWords(text: string): string {
  const whole = compile(text);
  if (whole.act === 'send') return whole.find;
  const begun = /\S\s+\S+\s*$/.test(text) ? compile(`${text.trimEnd()} x`) : whole;
  return begun.act === 'send' && begun.to === 'x' ? begun.find : text;
}
