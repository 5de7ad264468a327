// What a request is most likely for, by its words.

/** The first that fits decides: a quiz game is a game. */
const RULES = [
  ['game', /\b(?:(?:game|physics|platformer|puzzle|arcade)\b|simulat)/],
  ['quiz', /\b(?:quiz|test|assessment|exam|trivia)\b/],
  ['lesson', /\b(?:(?:lesson|tutorial|course|teach|learn)\b|educat)/],
  ['flashcards', /\bflash ?card/],
  ['slides', /\b(?:slide|(?:presentation|deck)\b)/],
  ['worksheet', /\b(?:worksheet|practice|exercise|homework)\b/],
  ['dashboard', /\b(?:(?:dashboard|analytics|chart)\b|metric)/],
] as const;

export type ContentType = (typeof RULES)[number][0] | 'website';

export function detectContentType(prompt: string): ContentType {
  const words = prompt.toLowerCase();
  return RULES.find(([, rule]) => rule.test(words))?.[0] ?? 'website';
}
