// What a scripted model says in a chat to have something made.

/** `input` is that of its tool. */
export function makes(input: Record<string, string>): string {
  const values = Object.entries(input).map(([name, value]) => `<parameter=${name}>\n${value}\n</parameter>\n`);
  return `<tool_call>\n<function=make>\n${values.join('')}</function>\n</tool_call>`;
}

/** Stands first among the answers: what was handed over is still in the prompt. */
export const AFTER_HANDING_OVER = { in: 'Handed over', answer: 'It is being made now.' };
