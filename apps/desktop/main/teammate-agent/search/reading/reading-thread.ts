// The thread that opens other people's files. A file that takes it down ends only its own reading.
import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { parentPort } from 'node:worker_threads';
import { documentPeriods } from '#shared/asks/documents/periods.ts';
import { detectSensitive, MAX_SCAN } from '#shared/asks/sensitive/checks.ts';
import { reliableFamily } from '#shared/teammate/rules/reliable-family.ts';
import type { FileReading } from '../file-index.ts';
import { liesIn } from '../lies-in.ts';
import { fileText } from './file-text.ts';
import type { FileToRead } from './read-files.ts';

async function read({ path, name, root }: FileToRead): Promise<FileReading | null> {
  if (!(await liesIn(path, root))) return null;
  const bytes = await readFile(path);
  const sha256 = createHash('sha256').update(bytes).digest('hex');
  const found = await fileText(name, bytes).catch(() => null);
  const text = found?.text.slice(0, MAX_SCAN) ?? '';
  const all = found?.hidden ? `${text}\n${found.hidden}` : text;
  const isWhole = found?.whole && found.text.length <= MAX_SCAN && all.length <= MAX_SCAN;
  return {
    state: found ? (isWhole ? 'whole' : 'part') : 'none',
    text,
    sha256,
    family: reliableFamily(name, text),
    periods: documentPeriods({ name, text }),
    sensitive: detectSensitive({ fileName: name }, all),
  };
}

parentPort!.on('message', (file: FileToRead) => {
  void read(file).then(
    (reading) => parentPort!.postMessage(reading),
    () => parentPort!.postMessage(null),
  );
});
