// How chat templates mark the part in which a model thinks. None of it belongs to the answer.

const REASONING = [
  ['<think>', '</think>'],
  ['[THINK]', '[/THINK]'],
  ['<|START_THINKING|>', '<|END_THINKING|>'],
  ['<|channel>thought', '<channel|>'],
  ['<seed:think>', '</seed:think>'],
] as const;

/** They are single tokens in many models, which an engine shows only when asked. */
export const REASONING_MARKS: readonly string[] = REASONING.flat();
export const REASONING_OPENERS: readonly string[] = REASONING.map(([open]) => open);

export function endsInReasoning(text: string): boolean {
  return openReasoning(text) !== undefined;
}

/** Where the reasoning begins that the text leaves open, and what closes it. */
export function openReasoning(text: string): { at: number; closing: string } | undefined {
  const open = REASONING.find(([opener, closer]) => text.lastIndexOf(opener) > text.lastIndexOf(closer));
  return open && { at: text.lastIndexOf(open[0]), closing: open[1] };
}

/** `closed`: the text before the answer was reasoning. Its opening mark may have been part of the prompt. */
export function afterReasoning(text: string): { text: string; closed: boolean } {
  let rest = text;
  for (const [opener, closer] of REASONING) {
    for (let from = rest.indexOf(opener); from >= 0; from = rest.indexOf(opener, from)) {
      const to = rest.indexOf(closer, from);
      if (to < 0) break;
      rest = rest.slice(0, from) + rest.slice(to + closer.length);
    }
  }
  let end = -1;
  let last = 0;
  for (const [, closer] of REASONING) {
    const at = rest.lastIndexOf(closer);
    if (at > end) [end, last] = [at, closer.length];
  }
  if (end >= 0) return { text: rest.slice(end + last), closed: true };
  return { text: rest, closed: false };
}

export function countReasoningEnds(text: string): number {
  return REASONING.reduce((sum, [, closer]) => sum + text.split(closer).length - 1, 0);
}
