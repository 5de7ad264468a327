// The phone's own photo picker can offer what the teammate has found, in an album.
import { type ReactNode, useEffect, useState } from 'react';
import { createLogger } from '../../../core/log/logger.ts';
import { nativeBridge, type PhoneCapabilities } from '../../phone/native/capabilities.ts';
import type { StepContext } from '../stack/step-context.ts';
import { SwitchRow } from '../you/setting-row.tsx';

type Album = PhoneCapabilities['photos.album']['answers'];

export function PickerAlbumRow({ ctx: { t, say } }: { ctx: StepContext }): ReactNode {
  const [album, setAlbum] = useState<Album | null>(null);
  useEffect(() => {
    // A shell that doesn't know the album is not asked, and the row stays away.
    if (!nativeBridge.has('photos.album')) return;
    // An answer that comes after the row has gone is dropped.
    let isShown = true;
    nativeBridge.call('photos.album', {}).then(
      (now) => isShown && setAlbum(now),
      (error) => log.warn('[picker-album] state failed', { err: nameOf(error) }),
    );
    return () => {
      isShown = false;
    };
  }, []);
  if (!album) return null;
  const change = async (on: boolean): Promise<void> => {
    // Keeps the old position but drops `needs`, so that an earlier hint doesn't stand there while
    // the phone is being asked.
    setAlbum({ on: album.on });
    try {
      // What the phone answers is shown, not what was asked for: it may answer with `needs`.
      setAlbum(await nativeBridge.call('photos.album', { on }));
    } catch (error) {
      log.warn('[picker-album] switch failed', { err: nameOf(error) });
      // Thrown on after logging, so that the row learns of the failure and `onFailure` can tell
      // the person.
      throw error;
    }
  };
  return (
    <SwitchRow
      title={t('teammate.w3.surfaces.album.setting')}
      sub={t(album.needs ? 'teammate.w3.surfaces.album.needsFull' : 'teammate.w3.surfaces.album.sub')}
      act="picker-album"
      isOn={album.on}
      onChange={change}
      onFailure={() => say(t('teammate.settings.saveFailed'))}
    />
  );
}

/**
 * Only the error's name goes into the log, not its message; anything without a name is logged as
 * `error`.
 */
function nameOf(error: unknown): string {
  return (error as Error | null)?.name ?? 'error';
}

const log = createLogger('teammate');
