// File managers copy files with a text beside them: their names, or where they lie. Office programs copy a text with a picture of
// it. Only the second text is meant.

export function holdsNamesOnly(text: string, files: Iterable<{ name: string }>): boolean {
  const names = new Set(Array.from(files, ({ name }) => name.normalize('NFC')));
  const lines = text.split(/[\r\n]+/).filter((line) => line.trim());
  return lines.every((line) => names.has(nameIn(line.trim())));
}

function nameIn(line: string): string {
  const name = line.split('/').at(-1)!;
  try {
    return (line.startsWith('file:') ? decodeURIComponent(name) : name).normalize('NFC');
  } catch {
    return name;
  }
}
