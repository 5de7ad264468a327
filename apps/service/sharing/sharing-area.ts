// What people share with each other: access to pages and folders, links, and folders for good.
import type { Area, World } from '../serving/area.ts';
import { accessRoutes } from './access-routes.ts';
import { isClosedTo } from './closed-places.ts';
import { deliveryRoutes } from './deliveries.ts';
import { shareLinkRoutes } from './link-routes.ts';
import { followedPrivacy, privateFolderAt } from './private-folders.ts';
import { publishedMailRoutes } from './published-mail.ts';
import { shareRoutes } from './share-routes.ts';
import { followedShares, openInvites } from './stored-shares.ts';
import { transferRoutes } from './transfers.ts';

export function sharingArea(world: World): Area {
  world.people.onConfirmed((person) => openInvites(world.workspaces, person));
  return {
    routes: {
      ...accessRoutes(world),
      ...transferRoutes(world),
      ...deliveryRoutes(world),
      ...shareRoutes(world),
      ...shareLinkRoutes(world),
      ...publishedMailRoutes(world),
    },
    belongings(workspace) {
      // Nobody has private folders in a workspace of their own. Whoever has made one knows it, also when it is the owner's since they left.
      if (workspace.kind === 'STANDARD')
        workspace.store.isClosedTo = (person, rel) =>
          privateFolderAt(workspace, rel)?.by !== person && isClosedTo(person, workspace, rel);
      return [followedShares(workspace), followedPrivacy(workspace)];
    },
  };
}
