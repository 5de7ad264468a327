// Runs on a thread of its own: models have many gigabytes.
import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { parentPort, workerData } from 'node:worker_threads';

const hash = createHash('sha256');
for await (const piece of createReadStream(workerData, { highWaterMark: 2 ** 20 })) hash.update(piece);
parentPort?.postMessage(hash.digest('hex'));
