// The forms that the answers have to have when this computer's own model writes the words of something new.
import { CAPTURE_FIELD_TYPES, CAPTURE_KINDS, CAPTURE_LIMITS } from '#shared/device-ai/words/capture-page.ts';
import { SECTION_LIMITS } from '#shared/device-ai/words/section-blocks.ts';
import { WEB_PAGE_LIMITS, WEB_SECTION_KINDS } from '#shared/device-ai/words/web-page.ts';

/**
 * Named so that the shorthand "text" in a record below gives a property of that name with a string
 * as its form.
 */
const text = { type: 'string' };
const flag = { type: 'boolean' };
/**
 * With no lower bound given, an empty list is valid.
 */
const list = (items: object, maxItems: number, minItems = 0) => ({ type: 'array', items, minItems, maxItems });

/** An object with all of these, in this order. */
function record(properties: Record<string, object>): object {
  // Since nothing may be missing, a model with nothing to say has to write an empty string, an
  // empty list or false. The readers of these answers must therefore treat empty as absent.
  return { type: 'object', properties, required: Object.keys(properties), additionalProperties: false };
}

export const OUTLINE_START_SCHEMA = record({
  lang: text,
  title: text,
  subtitle: text,
  kicker: text,
  sections: list(record({ title: text, holds: text }), 8, 1),
});

/**
 * Two shapes of block: one with text, one with items. A block cannot have both, and there has to
 * be at least one.
 */
export const SECTION_SCHEMA = record({
  blocks: list(
    {
      anyOf: [
        record({ type: { enum: ['p', 'h3', 'quote'] }, text }),
        record({ type: { enum: ['ul', 'ol'] }, items: list(text, SECTION_LIMITS.items, 1) }),
      ],
    },
    SECTION_LIMITS.blocks,
    1,
  ),
});

/**
 * One form serves each kind of page, so a quiz leaves its fields empty and a form its questions.
 */
export const CAPTURE_SCHEMA = record({
  kind: { enum: [...CAPTURE_KINDS] },
  title: text,
  intro: text,
  questions: list(
    record({ prompt: text, choices: list(text, CAPTURE_LIMITS.choices), answer: text }),
    CAPTURE_LIMITS.items,
  ),
  fields: list(
    record({
      label: text,
      type: { enum: [...CAPTURE_FIELD_TYPES] },
      options: list(text, CAPTURE_LIMITS.options),
      required: flag,
    }),
    CAPTURE_LIMITS.items,
  ),
  submit: text,
});

export const WEB_PAGE_SCHEMA = record({
  title: text,
  tagline: text,
  sections: list(
    record({
      kind: { enum: [...WEB_SECTION_KINDS] },
      heading: text,
      text,
      items: list(record({ title: text, text }), WEB_PAGE_LIMITS.items),
    }),
    WEB_PAGE_LIMITS.sections,
    1,
  ),
});

/**
 * The refusal comes first, so it is decided before a prompt is written.
 */
export const PICTURE_SCHEMA = record({ refuse: flag, prompt: text, alt: text });

export const AUDIO_SCHEMA = record({
  title: text,
  lang: text,
  voices: list(record({ name: text, voice: { enum: ['woman', 'man', 'girl', 'boy'] } }), 6),
  script: text,
});

/**
 * Exactly n slides, because they are matched to the plan's sections by position. The bounds of two
 * to four texts hold for each slide.
 */
export function slidesSchema(n: number): object {
  return record({
    slides: list(record({ texts: list(text, 4, 2) }), n, n),
    closing: record({ title: text, text }),
  });
}

export const MOTION_DESIGN_SCHEMA = record({
  slides: list(
    record({
      scene: text,
      transition: text,
      steps: list(record({ box: text, effect: text, byParagraph: flag, cue: text }), 8),
    }),
    12,
  ),
});

export const SPOKEN_SCRIPT_SCHEMA = record({ scenes: list(record({ scene: text, narration: text }), 40) });
