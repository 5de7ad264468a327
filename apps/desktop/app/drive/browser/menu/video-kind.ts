// The video row of the New menu: which ways to make a video are offered, the first of them being the row's own.

export interface VideoChoice {
  id: 'explainer-ai' | 'video-slides';
  door: 'video-ai' | 'video-slides';
  label: string;
  hint: string;
  how: 'ai';
  needs: 'ai' | 'none';
}

export interface VideoKind {
  id: 'explainer-ai';
  kind: 'explainer';
  label: string;
  more: string;
  choices: VideoChoice[];
}

const EXPLAINER: VideoChoice = {
  id: 'explainer-ai',
  door: 'video-ai',
  label: 'slidesVideo.menu.explainer',
  hint: 'slidesVideo.menu.explainerHint',
  how: 'ai',
  needs: 'ai',
};

const FROM_SLIDES: VideoChoice = {
  id: 'video-slides',
  door: 'video-slides',
  label: 'slidesVideo.menu.fromFiles',
  hint: 'slidesVideo.menu.fromFilesHint',
  how: 'ai',
  needs: 'none',
};

/** Labels are translation keys. Null when no way is offered. */
export function videoKind(offered: { aiExplainer: boolean; slidesVideo: boolean }): VideoKind | null {
  const choices = [...(offered.aiExplainer ? [EXPLAINER] : []), ...(offered.slidesVideo ? [FROM_SLIDES] : [])];
  if (choices.length === 0) return null;
  return {
    id: 'explainer-ai',
    kind: 'explainer',
    label: 'drive.newVideoExplainer',
    more: 'slidesVideo.menu.more',
    choices,
  };
}
