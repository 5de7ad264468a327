/*
 * Shows the faces of two files whose bytes are made here, a PDF and a long text. The faces and the
 * preview provider around them share one host.
 */
import type { ReactNode } from 'react';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { testPdf } from '../../teammate/thread/peek/test-pdf.ts';
import { PreviewProvider } from '../../teammate/thread/previews/use-received-preview.tsx';
import { FileFace } from '../../teammate/thread/rows/asked/file-face.tsx';
import { receivedFile } from '../../teammate/thread/scripted/records.ts';
import { scriptedHost } from '../../teammate/thread/scripted/scripted-host.ts';
import { KitRow } from '../kit-row.tsx';

/**
 * Twelve pages of two lines each, numbered from 1 although `at` counts from 0.
 */
const PAGES = Array.from({ length: 12 }, (_, at) => [
  `Lease of Harbour Street 7, page ${at + 1}`,
  'The rent is 900 euros a month.',
]);
/**
 * Each round has three line breaks, so 80 of them make 240 lines.
 */
const NOTES = 'The rent is 900 euros a month.\nIt is paid on the first.\n\n'.repeat(80);
/**
 * Made once for the module, so the provider's key and the host in `env` stay the same object on
 * each render.
 */
const HOST = scriptedHost({});

/**
 * Takes the scripted record and replaces its type, size and content together. The size is counted
 * from the bytes themselves, so the two can't disagree.
 */
const fileOf = (name: string, type: string, bytes: Uint8Array<ArrayBuffer>): ReceivedFile => ({
  ...receivedFile(name, name),
  type,
  sizeBytes: bytes.length,
  // Each call gives the same array and not a copy, so a reader that changed it would change the
  // file for the next one.
  bytes: async () => bytes,
});
const FILES = [
  fileOf('Lease.pdf', 'application/pdf', testPdf(PAGES)),
  fileOf('Notes on the lease.txt', 'text/plain', new TextEncoder().encode(NOTES)),
];

export function FilePieces(): ReactNode {
  const { t } = useTranslation();
  const env = { host: HOST, t, say: () => {} };
  return (
    <KitRow name="What a file looks like; press it">
      <PreviewProvider hostKey={HOST}>
        {FILES.map((file) => (
          <FileFace key={file.name} env={env} file={file} kind={file} from="From Ben" />
        ))}
      </PreviewProvider>
    </KitRow>
  );
}
