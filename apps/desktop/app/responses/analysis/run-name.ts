// What a run of the analysis is called in the list, and how long ago it was.
import { type AnalysisMode, REQUEST_PREFIX } from '#shared/responses/analysis-runs.ts';
import type { Translate } from '../../core/words/translate.ts';

const MOST_WORDS = 7;
const MOST_CHARACTERS = 46;

/**
 * A growth run has one fixed name, whatever was typed. Otherwise the preset's name goes before the
 * person's words, and a blank one counts as none.
 */
export function runShortName(mode: AnalysisMode, prompt: string, t: Translate, presetLabel = ''): string {
  if (mode === 'growth') return t('publish.presetPerRespondent');
  return presetLabel.trim() || beginningOf(prompt) || t('publish.untitledRun');
}

function beginningOf(prompt: string): string {
  const wish = prompt.startsWith(REQUEST_PREFIX) ? prompt.slice(REQUEST_PREFIX.length) : prompt;
  const line = wish.replace(/\s+/g, ' ');
  // The mark must be followed by a space: "Was q2 hard? Say why." gives "Was q2 hard?", while "Use
  // 2.5 points" stays whole.
  const sentence = (/^.*?[.?!](?= )/.exec(line)?.[0] ?? line).trim();
  const name = sentence.split(' ').slice(0, MOST_WORDS).join(' ');
  // Spread into code points, so that the cut doesn't split an emoji's surrogate pair.
  const letters = [...name];
  return letters.length > MOST_CHARACTERS ? `${letters.slice(0, MOST_CHARACTERS).join('').trim()}…` : name;
}

export function relTime(iso: string, t: Translate): string {
  const time = Date.parse(iso);
  if (Number.isNaN(time)) return '';
  // A time ahead of this device's clock counts as now.
  const seconds = Math.max(0, Math.round((Date.now() - time) / 1000));
  if (seconds < 60) return t('publish.justNow');
  const minutes = Math.round(seconds / 60);
  if (minutes < 60) return `${minutes}m ago`;
  const hours = Math.round(minutes / 60);
  return hours < 24 ? `${hours}h ago` : `${Math.round(hours / 24)}d ago`;
}
