// Makes text, line ends and paragraphs of what somebody said.
import type { DictationPiece } from '#shared/documents/tool-commands.ts';
import { COMMANDS } from './languages.ts';

export function dictationPieces(transcript: string, lang: string): DictationPiece[] {
  // An empty language counts as English; one without phrases gets an empty list, and every word
  // stays text.
  const commands = COMMANDS[lang.toLowerCase().split('-')[0] || 'en'] ?? [];
  const words = transcript.split(/\s+/).filter(Boolean);
  // Kept index for index beside `words`: phrases are compared here, while text is taken from there
  // with its capitals and signs. "Line." thus matches "line", and its full stop goes with the
  // phrase.
  const spoken = words.map((word) => lowerCase(word, lang).replace(/[.,!?;:]+$/, ''));
  const pieces: DictationPiece[] = [];
  let text = '';
  const endText = () => {
    if (text) pieces.push({ text });
    text = '';
  };
  for (let at = 0; at < words.length; ) {
    const command = commands.find((each) =>
      each.words.split(' ').every((word, offset) => spoken[at + offset] === word),
    );
    if (!command) {
      text += (text && !/\s$/.test(text) ? ' ' : '') + words[at++];
      continue;
    }
    at += command.words.split(' ').length;
    if (command.mark) {
      text = text.trimEnd() + command.mark;
      continue;
    }
    endText();
    pieces.push(command.paragraph ? { paragraph: true } : { line: true });
  }
  endText();
  return pieces;
}

function lowerCase(word: string, lang: string): string {
  try {
    // A malformed language tag makes this throw a RangeError.
    return word.toLocaleLowerCase(lang || undefined);
  } catch {
    return word.toLowerCase();
  }
}
