// A file's small face, which opens the file at full size. Until there is one, and where there is none, its sign.
import { FileText } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { lazyNamed } from '../../../core/host/lazy-named.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { PreviewFace } from '../previews/preview-face.tsx';
import { useReceivedPreview } from '../previews/use-received-preview.tsx';
import './file-look.css';
import type { ReceivedPeekProps } from './received-peek.tsx';

const ReceivedPeek = lazyNamed(() => import('./received-peek.tsx'), 'ReceivedPeek');

export interface FileLookProps extends Pick<ReceivedPeekProps, 'from' | 'ask' | 'onSave'> {
  /** Null while it is on its way. */
  file: ReceivedFile | null;
  host: TeammateHost;
}

export function FileLook({ file, host, ...more }: FileLookProps): ReactNode {
  const { t } = useTranslation();
  const preview = useReceivedPreview(file, host);
  const [origin, setOrigin] = useState<Element | null>(null);
  if (!file || preview.is !== 'ready') return <FileText size={20} aria-hidden="true" />;
  const { entry } = preview;
  // Only the computer's own viewer shows it.
  if (entry.kind === 'os') {
    return (
      <span className="rp-look">
        <PreviewFace entry={entry} file={file} />
      </span>
    );
  }
  return (
    <>
      <span className="rp-look">
        <span aria-hidden="true">
          <PreviewFace entry={entry} file={file} />
        </span>
        {/* Beside the face: its small print isn't what the button is called. */}
        <button
          type="button"
          aria-label={t('teammate.peek.look', { name: file.name })}
          data-testid="teammate-look"
          onClick={({ currentTarget }) => setOrigin(currentTarget)}
        />
      </span>
      {origin && (
        <ReceivedPeek {...more} file={file} entry={entry} origin={origin} onClose={() => setOrigin(null)} />
      )}
    </>
  );
}
