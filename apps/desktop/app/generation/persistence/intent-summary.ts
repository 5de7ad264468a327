// What a long prompt asks for, in one line and without the instructions that were put around the person's words.

const LONGEST = 200;

export function cleanIntentSummary(prompt: string): string {
  const text = prompt.trim();
  const request = text.replace(/^[\s\S]*?User request:/i, '').trim();
  const [wish = ''] = request.split(
    /\n\s*(?:Build it as |Include these features:|Instructions:|Respond with )/i,
  );
  const line = wish.replace(/\s{2,}|\n/g, ' ').trim();
  if (line.length > LONGEST) return `${line.slice(0, LONGEST - 3).trimEnd()}…`;
  return line || text.split('\n', 1)[0]!;
}
