// The first box over the person's files of the sample library.
import type { MineHost } from '#shared/teammate/records/mine.ts';
import { HOME } from '../world/cast.ts';
import type { World } from '../world/world.ts';
import { withMockBox } from './with-mock-box.ts';

type Pictures = Pick<MineHost, 'thumbnail' | 'picture'>;

/** The library comes with the first look into the box. `pictures` know what its files look like. */
export function withSampleBox(mine: MineHost, world: World, pictures: Pictures = mine): MineHost {
  let box: Promise<MineHost> | undefined;
  const opened = async (): Promise<NonNullable<MineHost['understood']>> => {
    box ??= import('../library/library-box.ts').then(({ libraryBox }) =>
      withMockBox(mine, { ...libraryBox(world.t0), home: HOME }),
    );
    return (await box).understood!;
  };
  return {
    ...mine,
    thumbnail: pictures.thumbnail,
    ...(pictures.picture && { picture: pictures.picture }),
    understood: {
      since: async (cursor) => (await opened()).since(cursor),
      match: async (text, seq) => (await opened()).match(text, seq),
    },
  };
}
