// The links by which people come in from outside: invitations, join codes, shared folders and classes.
import type { Area, World } from '../serving/area.ts';
import { inviteRoutes } from './invite-routes.ts';
import { joinRoutes } from './join-routes.ts';
import { fillSampleDoors } from './sample-doors.ts';
import { shareInviteRoutes } from './share-invite-routes.ts';

export function gatesArea(world: World): Area {
  fillSampleDoors(world.workspaces);
  return {
    routes: {
      ...inviteRoutes(world),
      ...joinRoutes(world),
      ...shareInviteRoutes(world),
    },
  };
}
