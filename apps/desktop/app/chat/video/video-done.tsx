// The finished film: to play, with its captions, and to download.
import { Download } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { clockOf } from '#shared/motion/audio/audio-figure.ts';
import type { VideoJobStatus } from '#shared/motion/video/video-routes.ts';
import { Button } from '../../core/kit/controls/button.tsx';
import { useAction } from '../../core/service/use-action.ts';
import { useTranslation } from '../../core/words/provider.tsx';
import { downloadExport } from '../../motion/export/download.ts';
import { type SlidesVideoApi, slidesVideoApi } from './slides-video-api.ts';
import './video.css';

/**
 * The film is found by `jobId`. Without a `result` it can still play, but has no title and no line
 * for length and size.
 */
export interface VideoDoneProps {
  jobId: string;
  status: Pick<VideoJobStatus, 'result'>;
  api?: SlidesVideoApi;
}

export function VideoDone({ jobId, status: { result }, api = slidesVideoApi }: VideoDoneProps): ReactNode {
  const { t } = useTranslation();
  // Film and captions load independently: if the captions can't be had, the film plays without a
  // track.
  const film = useBytes(api, api.fileUrl(jobId));
  const captions = useBytes(api, api.captionsUrl(jobId));
  // Starts from the address of the job, not from the bytes loaded above, so it doesn't wait for
  // the player.
  const save = useAction(
    'slides-video',
    () => downloadExport(api.fileUrl(jobId)),
    t('slidesVideo.downloadFailed'),
    { inNotice: true },
  );
  return (
    <div className="sv-card sv-run" data-testid="video-done">
      {film && (
        // biome-ignore lint/a11y/useMediaCaption: the captions come with the film, when it has any.
        <video src={film} controls playsInline aria-label={result?.title}>
          {captions && <track default kind="captions" src={captions} label={t('slidesVideo.captions')} />}
        </video>
      )}
      <div className="sv-foot">
        {result && (
          <span>{`${clockOf(Math.floor(result.seconds))} · ${(result.bytes / 1_000_000).toFixed(1)} MB`}</span>
        )}
        <Button look="outline" busy={save.isBusy} onClick={() => void save.run()}>
          <Download size={16} aria-hidden="true" />
          {t('slidesVideo.download')}
        </Button>
      </div>
    </div>
  );
}

/** An address in this window for what lies at `from`. Nothing until it is here, or when it can't be had. */
function useBytes(api: SlidesVideoApi, from: string): string | undefined {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    // Belongs to this run of the effect, so the cleanup releases exactly the address that this run
    // made.
    let own: string | undefined;
    let isWanted = true;
    const take = (bytes: Blob) => {
      // Bytes that come after the cleanup get no address, since nothing would be left to release
      // it.
      if (!isWanted) return;
      own = URL.createObjectURL(bytes);
      setAddress(own);
    };
    // A failed load is swallowed here and leaves the address undefined.
    api.blob(from).then(take, () => {});
    return () => {
      isWanted = false;
      // Cleared along with the release, so that a changed `from` doesn't leave the player on a
      // dead address.
      setAddress(undefined);
      if (own) URL.revokeObjectURL(own);
    };
  }, [api, from]);
  return address;
}
