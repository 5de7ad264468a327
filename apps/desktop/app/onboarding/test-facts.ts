// For tests: a screen on which nothing is going on, so that a tour or the news may come.
import type { MomentFacts } from './moment-host.ts';

export const AT_REST: Omit<MomentFacts, 'user'> = {
  filePath: null,
  editor: null,
  openedAt: null,
  previewOpen: false,
  sourceOpen: false,
  presenting: false,
  generating: false,
  canPublish: false,
  hasPublished: false,
  viewerIsImage: false,
  homeVisible: true,
  busy: false,
  chat: true,
  video: true,
  flagsKnown: true,
};
