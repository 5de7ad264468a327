// Takes in a change as the page's room would, and ends.
import { parentPort, workerData } from 'node:worker_threads';
import * as Y from 'yjs';
import { applyChange } from '#shared/text/many-pieces.ts';

export interface TriedChange {
  state: Uint8Array;
  change: Uint8Array;
}

if (parentPort) {
  const { state, change } = workerData as TriedChange;
  const doc = new Y.Doc();
  Y.applyUpdate(doc, state);
  parentPort.postMessage('ready');
  applyChange(doc, change);
}
