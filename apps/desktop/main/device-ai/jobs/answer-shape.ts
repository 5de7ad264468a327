// An answer of a text and its form can be asked for in four shapes. Models are better at some than at others; whoever
// reads the answer sees the same object each time, also while it is still being written.

export interface AnswerShape {
  /** What the answer is opened with. */
  open: string;
  schema: object;
  /** The answer so far, as the object whose form comes first. */
  asObject: (answer: string) => string;
}

export type ShapeName = 'object' | 'text-first' | 'keyed' | 'pair';

interface FormSchema {
  properties?: { text?: object; form?: { enum?: readonly string[] } };
}

export const OBJECT_OPEN = '{"form":"';
const TEXT_FIRST_OPEN = '{"text":"';

/** Nothing when the schema has no such answer. */
export function answerShape(
  schema: FormSchema | undefined,
  shape: ShapeName | string,
): AnswerShape | undefined {
  if (!schema) return undefined;
  if (shape === 'object') return { open: OBJECT_OPEN, schema, asObject: (answer) => answer };
  const { text, form } = schema.properties ?? {};
  if (!text || !form?.enum?.length) return undefined;
  if (shape === 'text-first') {
    const ordered = {
      type: 'object',
      properties: { text, form },
      required: ['text', 'form'],
      additionalProperties: false,
    };
    return { open: TEXT_FIRST_OPEN, schema: ordered, asObject: textFirstAsObject };
  }
  if (shape === 'keyed') {
    const keyed = {
      type: 'object',
      propertyNames: { enum: form.enum },
      additionalProperties: text,
      minProperties: 1,
      maxProperties: 1,
    };
    return {
      open: '{"',
      schema: keyed,
      asObject: (answer) => formThenText(answer, /^\s*\{\s*"([a-z-]+)"\s*:\s*"/),
    };
  }
  const pair = { type: 'array', prefixItems: [form, text], items: false, minItems: 2, maxItems: 2 };
  return {
    open: '["',
    schema: pair,
    asObject: (answer) => formThenText(answer, /^\s*\[\s*"([a-z-]+)"\s*,\s*"/),
  };
}

/** The form comes last, so until then the text's beginning tells it. */
export function textFirstAsObject(answer: string): string {
  const opening = /^\s*\{\s*"text"\s*:\s*"/.exec(answer);
  if (!opening) return '';
  const rest = answer.slice(opening[0].length);
  const close = closingQuote(rest);
  const body = close === -1 ? rest : rest.slice(0, close + 1);
  const named = close === -1 ? null : /^\s*,\s*"form"\s*:\s*"([a-z-]+)"/.exec(rest.slice(close + 1));
  return objectWith(named?.[1] ?? guessedForm(body), body);
}

function formThenText(answer: string, opening: RegExp): string {
  const found = opening.exec(answer);
  if (!found) return '';
  const rest = answer.slice(found[0].length);
  const close = closingQuote(rest);
  return objectWith(found[1]!, close === -1 ? rest : rest.slice(0, close + 1));
}

function objectWith(form: string, body: string): string {
  return `${OBJECT_OPEN}${form}","text":"${body}`;
}

function guessedForm(body: string): string {
  if (/^\s*(?::::|::?$)/.test(body)) return 'special';
  return /^\\[nr]/.test(body) ? 'blocks' : 'text';
}

function closingQuote(text: string): number {
  for (let at = 0; at < text.length; at++) {
    if (text[at] === '\\') at++;
    else if (text[at] === '"') return at;
  }
  return -1;
}
