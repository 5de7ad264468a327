// An error message as telemetry may know it: its wording without what it speaks of. Quoted texts, addresses, ids and
// numbers get a fixed word in their place, so that equal faults have equal messages.
import { oneLine } from '../text/one-line.ts';

export function maskMessage(message: unknown): string {
  if (typeof message !== 'string') return '';
  return oneLine(
    message
      .replace(/[\x00-\x1f\x7f]/g, ' ')
      .replace(QUOTED, (span) => {
        const quote = span[0]!;
        return span.length > 1 && span.endsWith(quote) ? `${quote}<str>${quote}` : `${quote}<str>`;
      })
      .replace(/https?:\/\/[^\s"'`)>\]]*/gi, '<url>')
      .replace(EMAIL, '<email>')
      .replace(/\b[\da-f]{8}-(?:[\da-f]{4}-){3}[\da-f]{12}\b/gi, '<uuid>')
      .replace(/\b0x[\da-f]+\b|\b(?=[a-f]*\d)[\da-f]{8,}\b/gi, '<hex>')
      .replace(/\d+/g, '0'),
  );
}

/** An apostrophe in a word opens nothing. A text that was cut off inside a quotation is quoted up to its end. */
const QUOTED =
  /"(?:\\[\s\S]?|[^\\])*?(?:"|$)|`(?:\\[\s\S]?|[^\\])*?(?:`|$)|(?<![\p{L}\p{N}])'(?:\\[\s\S]?|[^\\])*?(?:'(?![\p{L}\p{N}])|$)/gu;

const LOCAL_PART = String.raw`[\p{L}\p{M}\p{N}._%+-]`;
const EMAIL = new RegExp(
  String.raw`(?<!${LOCAL_PART})${LOCAL_PART}+@(?:[\p{L}\p{M}\p{N}-]+\.)+[\p{L}\p{M}]{2,}`,
  'gu',
);
