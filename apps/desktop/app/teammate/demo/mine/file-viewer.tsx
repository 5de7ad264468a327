// Shows a file that the person of the demo opens. What no page can show goes to their downloads.
import { type ReactNode, useEffect } from 'react';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { useStore } from '../../../core/store.ts';
import { download } from '../../hosts/download.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { ReceivedPeek } from '../../thread/peek/received-peek.tsx';
import { PreviewProvider, useReceivedPreview } from '../../thread/previews/use-received-preview.tsx';
import { viewedFile } from './viewed-file.ts';

export function FileViewer({ host }: { host: TeammateHost }): ReactNode {
  const file = useStore(viewedFile);
  return (
    <PreviewProvider hostKey={host}>
      {file && <Viewed key={file.deliveryId} file={file} host={host} />}
    </PreviewProvider>
  );
}

function Viewed({ file, host }: { file: ReceivedFile; host: TeammateHost }): ReactNode {
  const preview = useReceivedPreview(file, host);
  const canShow = preview.is === 'ready' && preview.entry.kind !== 'os';
  const isHopeless = preview.is === 'none' || preview.is === 'failed' || (preview.is === 'ready' && !canShow);
  useEffect(() => {
    if (!isHopeless) return;
    void save(file);
    close();
  }, [file, isHopeless]);
  if (!canShow) return null;
  return <ReceivedPeek file={file} entry={preview.entry} own onClose={close} onSave={() => void save(file)} />;
}

const close = (): void => viewedFile.set(null);
/** The browser begins to save it by then. */
const SAVED_MS = 60_000;

async function save(file: ReceivedFile): Promise<void> {
  const bytes = await file.bytes!();
  const url = URL.createObjectURL(new Blob([bytes as Uint8Array<ArrayBuffer>], { type: file.type }));
  download({ ...file, url });
  setTimeout(() => URL.revokeObjectURL(url), SAVED_MS);
}
