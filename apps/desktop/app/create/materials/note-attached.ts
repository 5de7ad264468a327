// Tells the log of the create flow that something was attached: of which kind and how large, never what it is.
import { recordFlowAttach } from '../run-log/run-log.ts';

export function noteFiles(files: readonly File[]): void {
  recordFlowAttach(files.map(({ name, type, size }) => ({ kind: 'file', name, type, size })));
}

export function noteLinks(urls: readonly string[]): void {
  recordFlowAttach(urls.map((url) => ({ kind: 'link', url })));
}
