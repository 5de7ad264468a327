// Reads back what was chosen before a build, from the request that it was given.

const MOST_CHOICES = 12;
const MOST_FEATURES = 8;

/** By question. Null when nothing was chosen. */
export function intakeFromEnrichedPrompt(
  typed: string,
  enriched: string | null | undefined,
): Record<string, string> | null {
  if (!enriched || enriched === typed) return null;
  const choices: Record<string, string> = Object.create(null);
  for (const [at, line] of linesAfter(enriched, 'Build it with these choices:')
    .slice(0, MOST_CHOICES)
    .entries()) {
    const mark = line.indexOf('?');
    if (mark > 0 && mark < line.length - 1) choices[line.slice(0, mark + 1)] = line.slice(mark + 1).trim();
    else choices[`Choice ${at + 1}`] = line;
  }
  const features = linesAfter(enriched, 'Include these features:')
    .slice(0, MOST_FEATURES)
    .map((line) => line.split(':', 1)[0]!.trim())
    .filter(Boolean);
  if (features.length > 0) choices.Features = features.join(', ');
  return Object.keys(choices).length > 0 ? { ...choices } : null;
}

/** The points of the list below a heading, up to the next empty line. */
function linesAfter(text: string, heading: string): string[] {
  const lines = text.split('\n').map((line) => line.trim());
  const start = lines.indexOf(heading);
  if (start === -1) return [];
  const end = lines.indexOf('', start);
  return lines
    .slice(start + 1, end === -1 ? undefined : end)
    .filter((line) => line.startsWith('- '))
    .map((line) => line.slice(2).trim());
}
