// An edit works on a page with line feeds only. Here each line gets back the end that it had, and new lines get the one
// that the page uses most.

export function toLineFeeds(page: string): string {
  return page.replaceAll('\r\n', '\n');
}

export function restoreLineEnds(page: string, edited: string): string {
  const ends = page.match(/\r?\n/g) ?? [];
  const windows = ends.filter((end) => end === '\r\n').length;
  if (windows === 0) return edited;
  if (windows === ends.length) return edited.replaceAll('\n', '\r\n');

  const usual = windows * 2 > ends.length ? '\r\n' : '\n';
  const old = toLineFeeds(page).split('\n');
  const now = edited.split('\n');
  let first = 0;
  while (first < old.length - 1 && first < now.length - 1 && old[first] === now[first]) first++;
  let last = 0;
  while (
    last < old.length - first - 1 &&
    last < now.length - first - 1 &&
    old.at(-1 - last) === now.at(-1 - last)
  )
    last++;
  let at = first;
  return now
    .map((line, n) => {
      if (n === now.length - 1) return line;
      if (n < first) return line + ends[n];
      if (n >= now.length - 1 - last) return line + (ends[old.length - now.length + n] ?? usual);
      const found = old.indexOf(line, at);
      if (found === -1 || found >= old.length - 1 - last) return line + usual;
      at = found + 1;
      return line + (ends[found] ?? usual);
    })
    .join('');
}
