// Opens a recent file: in the page where it can be shown there, with the system's viewer, or else by its thread.
import { type ReactNode, useEffect, useRef } from 'react';
import type { ReceivedFile } from '#shared/teammate/records/received-file.ts';
import { createLogger } from '../../../core/log/logger.ts';
import type { Translate } from '../../../core/words/translate.ts';
import type { TeammateHost } from '../../hosts/teammate-host.ts';
import { openFailureWords } from '../../summon/answers/open-failure.ts';
import { ReceivedPeek } from '../../thread/peek/received-peek.tsx';
import { useReceivedPreview } from '../../thread/previews/use-received-preview.tsx';
import { briefly, callCode } from '../native/phone-log.ts';
import type { RecentFile } from './recent-files.ts';

export interface RecentPeekProps {
  entry: RecentFile;
  /** The tile from which it grows. */
  origin: Element;
  t: Translate;
  host: TeammateHost;
  onClose(): void;
  /** It can't be shown here. */
  onFallback(): void;
  onSave(file: ReceivedFile): Promise<unknown>;
  say(text: string): void;
}

const MESSAGE_SHOWN = 120;
const log = createLogger('teammate-recent');

/**
 * Draws nothing until the preview has settled. Then one of three things happens: the peek is drawn
 * here, the system's viewer is called, or `onFallback` hands the entry back to the row.
 */
export function RecentPeek(props: RecentPeekProps): ReactNode {
  const { entry, origin, t, host, onClose, onSave, say } = props;
  const { file, fromName } = entry;
  const preview = useReceivedPreview(file, host);
  // The log gets only the first eight characters of the id, and neither the file's name nor its
  // sender.
  const delivery = entry.deliveryId.slice(0, 8);
  const isOs = preview.is === 'ready' && preview.entry.kind === 'os';
  // A ref, because the mark has to last across renders without causing one. Without it, a later
  // change of the preview could open the thread or the viewer a second time.
  const isDecided = useRef(false);

  const decide = (): void => {
    // While the preview is being drawn there is no answer yet; the effect runs again when the
    // state changes.
    if (isDecided.current || preview.is === 'drawing') return;
    isDecided.current = true;
    // A file for the system's viewer also falls back when the host has no such viewer. A preview
    // that is ready for the page needs nothing here, since the render below shows it.
    if (preview.is !== 'ready' || (isOs && !host.viewReceived)) props.onFallback();
    else if (isOs) {
      // Closed first, as the viewer takes over. The `catch` still works afterwards, because it
      // uses only values it has captured.
      onClose();
      host.viewReceived!(file).catch((error: unknown) => {
        log.warn('received file not shown', { delivery, code: callCode(error) });
        say(openFailureWords(error, t, file.name, t('teammate.requests.viewFailed')));
      });
    }
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: the first answer decides.
  useEffect(decide, [preview.is]);

  if (preview.is !== 'ready' || isOs) return null;
  const save = (): void => {
    // The peek goes away without waiting for the result, so a failure has to be told through
    // `say`.
    onClose();
    onSave(file).catch((error: unknown) => {
      log.warn('save failed', { delivery, message: briefly(error, MESSAGE_SHOWN) });
      say(t('teammate.file.saveFailed'));
    });
  };
  const from = t('teammate.file.from', { name: fromName });
  return (
    <ReceivedPeek
      file={file}
      entry={preview.entry}
      from={from}
      origin={origin}
      onClose={onClose}
      onSave={save}
    />
  );
}
