// The guides in pictures: each plays one of the explainers that come with the app.
import type { GUIDE_IDS } from '../../motion/player/samples.ts';

export interface GuideVideo {
  id: (typeof GUIDE_IDS)[number];
  /** Keys of texts. */
  title: string;
  line: string;
}

export const GUIDE_VIDEOS: readonly GuideVideo[] = [
  { id: 'guide-document', title: 'guides.document', line: 'guides.documentLine' },
  { id: 'guide-slides', title: 'guides.slides', line: 'guides.slidesLine' },
  { id: 'guide-sheets', title: 'guides.sheets', line: 'guides.sheetsLine' },
  { id: 'guide-together', title: 'guides.together', line: 'guides.togetherLine' },
];
