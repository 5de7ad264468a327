// Reads a model's suggestion while it arrives, and makes the best of one that stopped early.

/** The answer's opening tag up to its form; a model may be given it as its own first words. */
export const SUGGESTION_OPEN = '<suggestion form="';
const CLOSE = '</suggestion>';

const FORMS = ['text', 'blocks', 'special', 'none', 'lookup', 'rewrite'] as const;
export type SuggestionForm = (typeof FORMS)[number];

export interface SuggestionRead {
  /** Not there yet while the answer has only begun. */
  form?: SuggestionForm;
  text: string;
  done: boolean;
}

export function readSuggestion(raw: string): SuggestionRead {
  const open = raw.indexOf(SUGGESTION_OPEN);
  if (open === -1) return { form: 'text', text: raw, done: false };
  const rest = raw.slice(open + SUGGESTION_OPEN.length);
  const named = /^([\w-]+)">/.exec(rest);
  if (!named) return { text: '', done: false };
  const form = formOf(named[1]!);
  const body = rest.slice(named[0].length);
  const again = body.indexOf('<suggestion');
  const close = body.indexOf(CLOSE);
  if (again !== -1 && (close === -1 || again < close)) {
    const text = body.slice(0, again);
    const isWhole = !text.includes('\n') || /[.!?…。！？:]\s*$/.test(text);
    return reading(form, isWhole ? text : text.slice(0, text.lastIndexOf('\n')), true);
  }
  return reading(form, close === -1 ? body : body.slice(0, close), close !== -1);
}

export function readSuggestionJson(raw: string): SuggestionRead {
  const named = /"form"\s*:\s*"([a-z]+)"/.exec(raw);
  if (!named) return { text: '', done: false };
  const form = formOf(named[1]!);
  const text = /"text"\s*:\s*"/.exec(raw);
  if (!text) return { form, text: '', done: false };
  const { decoded, isClosed } = decodeString(raw.slice(text.index + text[0].length));
  return reading(form, decoded, isClosed);
}

/** What is left of an answer that was cut: whole lines, or whole sentences, or nothing. */
export function wholeOfCut(read: SuggestionRead): SuggestionRead {
  const { form, text, done } = read;
  if (done || !form) return read;
  const nothing: SuggestionRead = { form: 'none', text: '', done: true };
  if (form === 'blocks') {
    const end = text.lastIndexOf('\n');
    const lines = end > 0 ? text.slice(0, end).trimEnd() : '';
    return lines.trim() ? { form, text: lines, done: true } : nothing;
  }
  if (form !== 'text') return nothing;
  const words = /^[\s\S]*\S(?=\s)/.exec(text)?.[0] ?? '';
  if (!words.trim()) return nothing;
  const sentences = /^[\s\S]*[.!?…。！？]["'”’»)\]]*(?=\s)/.exec(words)?.[0];
  return { form, text: sentences ?? words, done: true };
}

function reading(form: SuggestionForm, text: string, done: boolean): SuggestionRead {
  return { form, text: form === 'none' ? '' : text, done };
}

function formOf(name: string): SuggestionForm {
  return FORMS.find((form) => form === name) ?? 'text';
}

const CONTROLS: Record<string, string> = { n: '\n', t: '\t', r: '\r', b: '\b', f: '\f' };

/** In a formula, models forget to double the backslash of a command: it stays one. */
function decodeString(raw: string): { decoded: string; isClosed: boolean } {
  let decoded = '';
  let inMath = false;
  const add = (piece: string) => {
    decoded += piece;
    if (/(?<!\\)\\[([]$/.test(decoded)) inMath = true;
    else if (/(?<!\\)\\[)\]]$/.test(decoded)) inMath = false;
  };
  for (let at = 0; at < raw.length; at++) {
    const character = raw[at]!;
    if (character === '"') return { decoded, isClosed: true };
    if (character !== '\\') {
      add(character);
      continue;
    }
    const next = raw[++at];
    if (next === undefined) break;
    if (next === 'u') {
      const code = /^[\da-f]{4}/i.exec(raw.slice(at + 1, at + 5))?.[0];
      if (!code) break;
      add(String.fromCharCode(Number.parseInt(code, 16)));
      at += 4;
    } else if (next === '"' || next === '\\' || next === '/') add(next);
    else if (next in CONTROLS && !(inMath && /[a-z]/i.test(raw[at + 1] ?? ''))) add(CONTROLS[next]!);
    else add(`\\${next}`);
  }
  return { decoded, isClosed: false };
}
