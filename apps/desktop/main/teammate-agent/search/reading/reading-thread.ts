// The thread that opens other people's files. A file that takes it down ends only its own reading.
import { parentPort } from 'node:worker_threads';
import { readingOf } from './file-reading.ts';
import type { FileToRead } from './read-files.ts';

parentPort!.on('message', (file: FileToRead) => {
  void readingOf(file).then(
    (reading) => parentPort!.postMessage(reading),
    () => parentPort!.postMessage(null),
  );
});
