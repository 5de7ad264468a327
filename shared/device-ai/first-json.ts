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

/** A reply that was cut off, ended behind its last whole entry, or behind the last whole line of a long text. */
export function closeCutJson(reply: string): string {
  const start = Math.max(reply.search(/[{[]/), 0);
  const open: string[] = [];
  let text = -1;
  let whole = '';
  for (let i = start; i < reply.length; i++) {
    const sign = reply[i]!;
    if (text !== -1) {
      if (sign === '\\') i++;
      else if (sign === '"') text = -1;
    } else if (sign === '"') text = i;
    else if (sign === '{' || sign === '[') open.push(sign === '{' ? '}' : ']');
    else if (sign === open.at(-1)) {
      open.pop();
      const isEntry = open.length > 0 && open.indexOf(']') === open.length - 1;
      if (isEntry) whole = reply.slice(start, i + 1) + open.toReversed().join('');
    }
  }
  const line = text !== -1 && open.length === 1 ? reply.lastIndexOf('\\n') : -1;
  return line > text ? `${reply.slice(start, line)}"${open[0]}` : whole;
}

/** Behind the last closing bracket that lies before `end`. */
function lastClose(text: string, end: number): number {
  if (end <= 0) return 0;
  return Math.max(text.lastIndexOf('}', end - 1), text.lastIndexOf(']', end - 1)) + 1;
}
