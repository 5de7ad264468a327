// The forms of the answers that the document's tools and the drawings ask a model for.
import type { AnswerSchema } from '../grammar/builder.ts';
import { NEXT_SHAPES } from './diagram.ts';

const text = (maxLength: number): AnswerSchema => ({ type: 'string', maxLength });
const list = (items: AnswerSchema, maxItems: number): AnswerSchema => ({ type: 'array', items, maxItems });

/**
 * Each property is required and no others are allowed, so a field with nothing to say must still
 * be written.
 */
function object(properties: Record<string, AnswerSchema>): AnswerSchema {
  return { type: 'object', properties, required: Object.keys(properties), additionalProperties: false };
}

/**
 * The limits are those of `readIssues`, which drops longer quotes and suggestions and stops at 60
 * issues. Change them together.
 */
export const ISSUES = object({
  issues: list(
    object({
      p: { type: 'integer' },
      original: text(200),
      suggestion: text(240),
      reason: text(160),
      kind: { type: 'string', enum: ['spelling', 'grammar', 'punctuation'] },
    }),
    60,
  ),
});

export const DEFINITION = object({
  word: text(80),
  entries: list(object({ partOfSpeech: text(40), meaning: text(400), example: text(300) }), 4),
  synonyms: list(text(40), 8),
});

/**
 * As many entries as `translateInput` keeps pieces. The length of `html` is left open here;
 * `readTranslations` measures it against the source.
 */
export const TRANSLATIONS = list(object({ i: { type: 'integer' }, html: { type: 'string' } }), 80);

export const LINKS = object({ links: list(object({ from: text(40), to: text(40) }), 80) });

export const NEXT = object({
  none: { type: 'boolean' },
  label: text(60),
  shape: { type: 'string', enum: NEXT_SHAPES },
});
