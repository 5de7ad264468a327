// The small face of a file that came. A press opens the file.
import { type ReactNode, useState } from 'react';
import type { TeammateAsk } from '#shared/teammate/records/asks.ts';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { kindFamily } from '#shared/teammate/words/kind-family.ts';
import { lazyNamed } from '../../../../core/host/lazy-named.ts';
import { FamilyGlyph } from '../../candidates/kind-glyph.tsx';
import { PreviewFace } from '../../previews/preview-face.tsx';
import { useReceivedPreview } from '../../previews/use-received-preview.tsx';
import type { ThreadEnv } from '../../thread-env.ts';
import './file-face.css';
import { useLook } from './use-look.ts';

/**
 * Imported on demand, so the code of the peek isn't loaded along with the rows.
 */
const ReceivedPeek = lazyNamed(() => import('../../peek/received-peek.tsx'), 'ReceivedPeek');

export interface FileFaceProps {
  env: Pick<ThreadEnv, 'host' | 't' | 'say'>;
  /** Null while it is on its way. */
  file: ReceivedFile | null;
  /** What is known of it before it is here. */
  kind: { name: string; type: string };
  /**
   * Already a finished phrase, not a bare name. The peek gets it unchanged.
   */
  from: string;
  ask?: TeammateAsk;
  /** Of the press, for a label that stands elsewhere. */
  lookId?: string;
  /**
   * Runs on each press before the file is opened, in the page or in the computer's viewer.
   */
  onLook?(): void;
  onSave?(): void;
}

export function FileFace({ env, file, kind, from, ask, lookId, onLook, onSave }: FileFaceProps): ReactNode {
  const { host, t } = env;
  const preview = useReceivedPreview(file, host);
  // What was pressed. The peek is open while this is set and a preview is ready; the computer's
  // viewer leaves it null.
  const [origin, setOrigin] = useState<Element | null>(null);
  const entry = preview.is === 'ready' ? preview.entry : null;
  // Where the page can show the file, this is `setOrigin` itself, so a press opens the peek.
  // Otherwise it starts the computer's viewer, or is null, and then there is no button.
  const look = useLook(env, file, entry, setOrigin);
  // `file!` relies on a preview being ready only for a file that isn't null.
  const face = entry ? (
    <PreviewFace entry={entry} file={file!} />
  ) : (
    <span className="tt-no-face">
      <FamilyGlyph family={kindFamily(kind.type, kind.name)} size={22} />
    </span>
  );
  return (
    <>
      <span className="tt-look">
        <span aria-hidden="true">{face}</span>
        {look && (
          <button
            type="button"
            id={lookId}
            aria-label={t('teammate.peek.look', { name: kind.name })}
            data-testid="teammate-look"
            onClick={({ currentTarget }) => {
              onLook?.();
              // Hands over the span around both, not the button, so that the origin takes in the
              // face.
              look(currentTarget.parentElement!);
            }}
          />
        )}
      </span>
      {origin && entry && (
        <ReceivedPeek
          file={file!}
          entry={entry}
          from={from}
          origin={origin}
          ask={ask?.text ? ask : null}
          onClose={() => setOrigin(null)}
          onSave={onSave}
        />
      )}
    </>
  );
}
