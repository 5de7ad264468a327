// The argument behind a reading, which the service writes in sections, as named fields.
import { labelOf } from '../model/labels.ts';

export interface Rationale {
  believed: string | null;
  observed: string | null;
  /** "Supports", "Weakens", "Mixed" or "Contradicts", and what was written under it. */
  bearingWord: string | null;
  bearing: string | null;
  strength: string | null;
  limitations: string[];
  reasoning: string | null;
  nextQuestion: string | null;
  overall: string | null;
}

const BEARINGS = ['supports', 'weakens', 'mixed', 'contradicts'];
const NAMES = [
  ...BEARINGS,
  'what we believed',
  'what we observed',
  'evidence strength',
  'limitations',
  'reasoning',
  'next question',
  'overall',
];
/** Alone on its line, as it is or as markdown: "Reasoning", "## Reasoning", "**Reasoning:**". */
const HEADING = new RegExp(`^[ \\t#*]*(${NAMES.join('|')})[ \\t*:]*$`, 'gim');

/** Null for a text without sections. */
export function readRationale(text: string | null | undefined): Rationale | null {
  const headings = [...(text ?? '').matchAll(HEADING)];
  if (!text || headings.length === 0) return null;
  const sections = new Map(
    headings.map(({ 0: line, 1: name, index }, i) => [
      name!.toLowerCase(),
      text.slice(index + line.length, headings[i + 1]?.index).trim(),
    ]),
  );
  const section = (name: string): string | null => sections.get(name) ?? null;
  const bearing = BEARINGS.find(section);
  return {
    believed: section('what we believed'),
    observed: section('what we observed'),
    bearingWord: bearing ? labelOf(bearing) : null,
    bearing: bearing ? section(bearing) : null,
    strength: section('evidence strength'),
    limitations: (section('limitations') ?? '').split(';').flatMap((one) => one.trim() || []),
    reasoning: section('reasoning'),
    nextQuestion: section('next question'),
    overall: section('overall'),
  };
}
