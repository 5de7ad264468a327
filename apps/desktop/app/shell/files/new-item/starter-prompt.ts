// The request for Vyr that a category or a template begins for the person. Once they have changed it, it is theirs:
// nothing writes over it any more.

export interface StarterPrompt {
  text: string;
  /** The beginning that the category gave. */
  injectedStarter: string;
  /** The whole text as it was last written for the person; empty when the text is their own. */
  injectedText: string;
}

export interface StarterTemplate {
  name: string;
  category?: string;
}

export const NO_PROMPT: StarterPrompt = { text: '', injectedStarter: '', injectedText: '' };

export function withTyped(prompt: StarterPrompt, text: string): StarterPrompt {
  return text === prompt.injectedText ? { ...prompt, text } : { ...NO_PROMPT, text };
}

/** What the person has written themselves; empty while the text is still the dialog's. */
export function ownWords(prompt: StarterPrompt): string {
  return isOurs(prompt) ? '' : prompt.text.trim() && prompt.text;
}

/** `starter` is the category's beginning; without one nothing changes. */
export function withCategory(prompt: StarterPrompt, starter: string): StarterPrompt {
  if (!starter || !isOurs(prompt)) return prompt;
  return { text: starter, injectedStarter: starter, injectedText: starter };
}

/** `categoryStarter` is the beginning of the template's own category, if it has one. */
export function withTemplate(
  prompt: StarterPrompt,
  template: StarterTemplate,
  categoryStarter: string,
): StarterPrompt {
  const topic = topicOf(template.name);
  if (!topic || !isOurs(prompt)) return prompt;
  const starter = categoryStarter || prompt.injectedStarter;
  const text = starter ? `${starter.trimEnd()} ${topic}` : topic;
  return { text, injectedStarter: starter, injectedText: text };
}

/** What a template is about: "Plan – Trip to Rome" is about a trip to Rome, and so is "Plan: Trip to Rome". */
export function topicOf(name: string): string {
  const last = name.split(/\s[—–-]\s|:\s+/).at(-1)!;
  return last.trim() || name.trim();
}

function isOurs({ text, injectedText }: StarterPrompt): boolean {
  return text === '' || text === injectedText;
}
