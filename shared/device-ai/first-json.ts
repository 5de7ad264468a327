// A model's answer often stands between words of its own.

/** The first JSON object or list in a reply; nothing when none can be read. */
export function firstJson(reply: string): unknown {
  const start = reply.search(/[{[]/);
  if (start === -1) return undefined;
  const text = reply.slice(start);
  for (let end = lastClose(text, text.length); end > 0; end = lastClose(text, end - 1)) {
    try {
      return JSON.parse(text.slice(0, end));
    } catch {}
  }
  return undefined;
}

/** Behind the last closing bracket that lies before `end`. */
function lastClose(text: string, end: number): number {
  if (end <= 0) return 0;
  return Math.max(text.lastIndexOf('}', end - 1), text.lastIndexOf(']', end - 1)) + 1;
}
