// The words of a quiz or a form as a model gives them. What can't be used is left out; nothing here fails.
import { objectIn } from '../../values/given.ts';
import { line } from './clean-text.ts';

export const CAPTURE_LIMITS = {
  /** Questions of a quiz, and fields of a form. */
  items: 20,
  text: 300,
  choices: 6,
  options: 12,
  title: 120,
  intro: 400,
} as const;

/** All but the first two and the last two are types of an HTML input. */
export const CAPTURE_FIELD_TYPES = [
  'text',
  'long',
  'email',
  'tel',
  'url',
  'number',
  'date',
  'time',
  'choice',
  'checkboxes',
] as const;
export type CaptureFieldType = (typeof CAPTURE_FIELD_TYPES)[number];

export const CAPTURE_KINDS = ['quiz', 'form', 'game', 'page', 'other'] as const;

export interface CaptureQuestion {
  prompt: string;
  choices: string[];
  /** One of the choices. */
  answer: string;
}

export interface CaptureField {
  label: string;
  type: CaptureFieldType;
  /** Of a "choice" or "checkboxes". */
  options?: string[];
  required?: true;
}

export interface CaptureSpec {
  kind: (typeof CAPTURE_KINDS)[number];
  title: string;
  intro: string;
  /** Of a quiz only. */
  questions: CaptureQuestion[];
  /** Of a form only. */
  fields: CaptureField[];
  /** What the button says that sends the answers. */
  submit: string;
}

export function cleanCapturePage(value: unknown): CaptureSpec {
  const page = objectIn(value);
  const kind = CAPTURE_KINDS.find((known) => known === page.kind) ?? 'other';
  return {
    kind,
    title: line(page.title, CAPTURE_LIMITS.title),
    intro: line(page.intro, CAPTURE_LIMITS.intro),
    questions: kind === 'quiz' ? taken(page.questions, readQuestion) : [],
    fields: kind === 'form' ? taken(page.fields, readField) : [],
    submit: line(page.submit, 40),
  };
}

function readQuestion(value: unknown): CaptureQuestion | undefined {
  const entry = objectIn(value);
  const prompt = line(entry.prompt, CAPTURE_LIMITS.text);
  const choices = distinct(entry.choices, CAPTURE_LIMITS.choices);
  const given = line(entry.answer, CAPTURE_LIMITS.text);
  const alike = choices.filter((choice) => sameWords(choice) === sameWords(given));
  // "3." can mean "3" or "-3": rather no question than one with a wrong answer.
  const answer = choices.includes(given) ? given : alike.length === 1 ? alike[0] : undefined;
  return prompt && choices.length > 1 && answer ? { prompt, choices, answer } : undefined;
}

function readField(value: unknown): CaptureField | undefined {
  const entry = objectIn(value);
  const label = line(entry.label, CAPTURE_LIMITS.text);
  const type = CAPTURE_FIELD_TYPES.find((known) => known === entry.type) ?? 'text';
  const hasOptions = type === 'choice' || type === 'checkboxes';
  const options = hasOptions ? distinct(entry.options, CAPTURE_LIMITS.options) : [];
  if (!label || (hasOptions && options.length < 2)) return undefined;
  return { label, type, ...(hasOptions && { options }), ...(entry.required === true && { required: true }) };
}

function taken<Item>(value: unknown, read: (entry: unknown) => Item | undefined): Item[] {
  const items: Item[] = [];
  for (const entry of Array.isArray(value) ? value : []) {
    if (items.length === CAPTURE_LIMITS.items) break;
    const item = read(entry);
    if (item) items.push(item);
  }
  return items;
}

function distinct(value: unknown, most: number): string[] {
  const texts = (Array.isArray(value) ? value : []).map((entry) => line(entry, CAPTURE_LIMITS.text));
  return [...new Set(texts.filter(Boolean))].slice(0, most);
}

/** Without case and marks. */
function sameWords(text: string): string {
  return text
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();
}
