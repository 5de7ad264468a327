// What visitors see of the app in pictures: the still scenes, and the pages of the home page's chat as they are built.
import type { ReactNode } from 'react';
import { useTranslation } from '../core/words/provider.tsx';
import { AboutAtScene } from '../marketing/about/at-scene.tsx';
import { AboutChangeScene, AboutHeroScene, AboutOutcomeScene } from '../marketing/about/scenes.tsx';
import { SHOWCASE_EXAMPLES } from '../marketing/chat-showcase/examples.ts';
import { PageFrame } from '../marketing/chat-showcase/showcase-pages.tsx';
import { KitRow } from './kit-row.tsx';

/**
 * The name of each function is its React key below, so these must be named functions with no two
 * names alike.
 */
const SCENES = [AboutHeroScene, AboutAtScene, AboutChangeScene, AboutOutcomeScene];

/**
 * Each example gets a row with its page at levels 1 to 4, side by side. `step > 3` holds only for
 * the fourth, so that one alone is drawn as used. The row's title is looked up by the key: an
 * example `x` needs the words `feed.chat.ex.x.pick`.
 */
export function ShowcasePieces(): ReactNode {
  const { t } = useTranslation();
  return (
    <>
      <KitRow name="Still scenes">
        {SCENES.map((Scene) => (
          <div key={Scene.name} style={{ width: 360 }}>
            <Scene />
          </div>
        ))}
      </KitRow>
      {SHOWCASE_EXAMPLES.map(({ key }) => (
        <KitRow key={key} name={t(`feed.chat.ex.${key}.pick`)}>
          {[1, 2, 3, 4].map((step) => (
            <div key={step} style={{ width: 300 }}>
              <PageFrame t={t} ex={key} level={step} used={step > 3} />
            </div>
          ))}
        </KitRow>
      ))}
    </>
  );
}
