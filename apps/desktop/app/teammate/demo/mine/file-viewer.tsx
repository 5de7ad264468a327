// Shows or plays a file that the person of the demo opens. It comes to their own downloads only when they save it: there, their own
// computer would take it for one of theirs.
import { type ReactNode, useEffect, useState } from 'react';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { QuietDialog } from '../../../core/kit/dialogs/quiet-dialog.tsx';
import { useStore } from '../../../core/store.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import { download } from '../../hosts/download.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { ReceivedPeek } from '../../thread/peek/received-peek.tsx';
import { PreviewProvider, useReceivedPreview } from '../../thread/previews/use-received-preview.tsx';
import './file-viewer.css';
import { viewedFile } from './viewed-file.ts';

/**
 * Follows the `viewedFile` store and shows the file in it, or nothing when it is null. A file goes
 * to the normal peek if a preview can be made in the page, and otherwise to a dialog with a player
 * or a line of text. The key on the delivery gives each file fresh state, and closing just empties
 * the store, which unmounts the dialog and frees the address it played from.
 */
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
  // A ready preview of kind os can't be drawn by the peek, so it falls through to the player
  // below.
  if (preview.is === 'ready' && preview.entry.kind !== 'os')
    return (
      <ReceivedPeek file={file} entry={preview.entry} own onClose={close} onSave={() => void save(file)} />
    );
  // Ready can only mean os here. In any other state the preview is still on its way, and nothing
  // is drawn, so that the player doesn't flash up first.
  const isHopeless = preview.is === 'none' || preview.is === 'failed' || preview.is === 'ready';
  return isHopeless && <Played file={file} />;
}

/** A film or a recording; of every other kind it says that no page can show it. */
function Played({ file }: { file: ReceivedFile }): ReactNode {
  const { t } = useTranslation();
  const address = useAddress(file);
  // Set once the browser fails to play the file; the text then takes the player's place.
  const [isSilent, setSilent] = useState(false);
  // "audio/mp4" starts with "audio/" and gives the audio element. Any other type gives undefined,
  // and so the text.
  const Player = PLAYERS.find(([kind]) => file.type.startsWith(kind))?.[1];
  return (
    <QuietDialog
      title={file.name}
      width={Player === 'video' ? 720 : 440}
      onClose={close}
      footer={<Button onClick={() => void save(file)}>{t('common.save')}</Button>}
    >
      {Player && !isSilent
        ? address && (
            <Player
              className="td-played"
              src={address}
              aria-label={file.name}
              controls
              autoPlay
              onError={() => setSilent(true)}
            />
          )
        : t('teammate.demo.notShown')}
    </QuietDialog>
  );
}

const PLAYERS = [
  ['video/', 'video'],
  ['audio/', 'audio'],
] as const;

/** Null until its bytes are there. */
function useAddress(file: ReceivedFile): string | null {
  const [address, setAddress] = useState<string | null>(null);
  useEffect(() => {
    // Local to each run of the effect, so that a late answer for an earlier file can't touch the
    // address of the present one.
    let made: string | undefined;
    let isOver = false;
    void addressOf(file).then((url) => {
      // The dialog closed before the bytes came: the cleanup has already run and saw no address,
      // so it must be freed here.
      if (isOver) return URL.revokeObjectURL(url);
      made = url;
      setAddress(url);
    });
    // An object address keeps its bytes in memory until it is revoked.
    return () => {
      isOver = true;
      if (made) URL.revokeObjectURL(made);
    };
  }, [file]);
  return address;
}

const close = (): void => viewedFile.set(null);
/** The browser begins to save it by then. */
const SAVED_MS = 60_000;

/**
 * Makes an address of its own, since the player's is revoked as soon as the dialog closes, which
 * may be before the browser has read it.
 */
async function save(file: ReceivedFile): Promise<void> {
  const url = await addressOf(file);
  // The copy replaces the file's own `url`, which can be null.
  download({ ...file, url });
  setTimeout(() => URL.revokeObjectURL(url), SAVED_MS);
}

async function addressOf(file: ReceivedFile): Promise<string> {
  // Only files that carry `bytes` may be put in the store; without them this rejects.
  const bytes = await file.bytes!();
  return URL.createObjectURL(new Blob([bytes as Uint8Array<ArrayBuffer>], { type: file.type }));
}
