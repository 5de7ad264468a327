// The scenes of the news, on the stage on which the dialog shows them.
import type { ReactNode } from 'react';
import { ANNOUNCEMENTS } from '../onboarding/whats-new/announcements.ts';
import { NewsScene } from '../onboarding/whats-new/scenes/news-scene.tsx';

export const NEWS_SCENES = ANNOUNCEMENTS.flatMap(({ cards }) =>
  cards.map(({ id }): [name: string, Scene: () => ReactNode] => [
    `News: ${id}`,
    () => <NewsScene id={id} playing reduced={false} />,
  ]),
);
