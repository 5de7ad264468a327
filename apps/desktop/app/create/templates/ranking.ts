// Puts the templates that say most of what a person asks for first.
import type { Template } from '#shared/service/designs.ts';

export const BLANK_TEMPLATE = 'blank';

const PHRASE_LETTERS = 30;
const WORD_LETTERS = 3;
const STOP_WORDS = new Set(
  'a an and are but for from has have her his how into its make new not our out over please that the their them then this what when who will with would you your'.split(
    ' ',
  ),
);

/** The empty page stays first, and templates that say as much as each other stay in their order. */
export function rankTemplatesByPrompt(templates: readonly Template[], prompt: string): Template[] {
  const asked = prompt.trim().toLowerCase();
  const words = keywordsIn(asked);
  const phrase = [...asked].slice(0, PHRASE_LETTERS).join('').trim();
  const score = (template: Template): number => {
    const [name, description] = [template.name.toLowerCase(), template.description.toLowerCase()];
    const hits = words.map((word) => (name.includes(word) ? 2 : 0) + (description.includes(word) ? 1 : 0));
    return hits.reduce<number>((sum, hit) => sum + hit, name.includes(phrase) ? 5 : 0);
  };
  const isBlank = ({ slug }: Template) => slug === BLANK_TEMPLATE;
  const others = templates.filter((template) => !isBlank(template));
  if (words.length) {
    const scores = new Map(others.map((template) => [template, score(template)]));
    others.sort((a, b) => scores.get(b)! - scores.get(a)!);
  }
  return [...templates.filter(isBlank), ...others];
}

/** Marks that stand over or under a letter belong to its word. */
function keywordsIn(text: string): string[] {
  const words = text.split(/[^\p{L}\p{M}\p{N}]+/u);
  return [...new Set(words)].filter((word) => [...word].length >= WORD_LETTERS && !STOP_WORDS.has(word));
}
