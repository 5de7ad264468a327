// What a person types when they are asked what they are working on: a web address, a sentence, or one after the other.
import type { Company } from '#shared/service/growth/kelvora.ts';
import { clamp } from '../words/clamp.ts';

export interface Start extends Omit<Company, 'id'> {
  /** How the screens call it at first. */
  subject: string;
}

const SCHEME = /^https?:\/\//i;
/** With or without its scheme, and with whatever follows. "e.g." is none: the last part has two letters or more. */
const ADDRESS = /^(?:https?:\/\/)?(?:[\p{L}\p{N}_-]+\.)+\p{L}[\p{L}\p{N}-]+(?=[/?#:]|$)/iu;

export function startOf(text: string): Start {
  const [word = ''] = text.split(/\s/, 1);
  const address = word.replace(/[.,;:!—–-]+$/, '');
  const rest = text.slice(word.length).trim();
  if (!ADDRESS.test(address) || (rest && !isApart(word, rest))) {
    return { name: clamp(text, 5), founderGoal: text, subject: clamp(text, 8) };
  }
  const name = address
    .replace(SCHEME, '')
    .replace(/^www\./i, '')
    .split('/')[0]!;
  const founderGoal = rest.replace(/^[—–:,-]+\s*/, '');
  return {
    name,
    websiteUrl: SCHEME.test(address) ? address : `https://${address}`,
    ...(founderGoal && { founderGoal }),
    subject: name,
  };
}

/** "Next.js agency" is a sentence; "acme.com, a bakery" and "www.acme.com bakes" begin with an address. */
function isApart(word: string, rest: string): boolean {
  return SCHEME.test(word) || /^www\./i.test(word) || /[,:—–-]$/.test(word) || /^[—–:,-]/.test(rest);
}
