// Vyr asks which kind of film it is to be: of the person's own files, or an explainer that Vyr writes.
import { type ReactNode, useRef, useState } from 'react';
import { KindTile } from '../../core/kinds/kind-tiles.tsx';
import { useTranslation } from '../../core/words/provider.tsx';
import './video.css';

export type VideoKind = 'slides' | 'explainer';

export interface VideoKindChoiceProps {
  /** "slides", or another kind. */
  recommended: string;
  /** Settles when the choice has been taken up. */
  onPick(kind: VideoKind): Promise<void>;
}

export function VideoKindChoice({ recommended, onPick }: VideoKindChoiceProps): ReactNode {
  const { t } = useTranslation();
  const [isBusy, setBusy] = useState(false);
  const isPicked = useRef(false);
  const pick = async (kind: VideoKind) => {
    if (isPicked.current) return;
    isPicked.current = true;
    setBusy(true);
    try {
      await onPick(kind);
    } finally {
      isPicked.current = false;
      setBusy(false);
    }
  };
  const kinds: VideoKind[] = recommended === 'slides' ? ['slides', 'explainer'] : ['explainer', 'slides'];
  const words = {
    slides: ['slidesVideo.menu.fromFiles', 'slidesVideo.choose.slidesHint'],
    explainer: ['slidesVideo.menu.explainer', 'slidesVideo.menu.explainerHint'],
  } as const;
  return (
    <div className="sv-kinds" role="group" aria-label={t('slidesVideo.choose.title')} data-testid="video-kinds">
      {kinds.map((kind, at) => (
        <button
          key={kind}
          type="button"
          className="sv-kind"
          data-first={at === 0 ? '' : undefined}
          disabled={isBusy}
          onClick={() => void pick(kind).catch(() => {})}
        >
          <KindTile kind={kind === 'slides' ? 'presentation' : 'explainer'} size={36} />
          <span>
            <strong>{t(words[kind][0])}</strong>
            <small>{t(words[kind][1])}</small>
          </span>
        </button>
      ))}
    </div>
  );
}
