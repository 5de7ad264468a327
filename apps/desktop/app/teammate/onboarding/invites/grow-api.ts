// Who of the person's contacts is here already, and whether they want to be found themselves.
import { teammateAsker } from '#shared/teammate/ask-service.ts';
import type { GrowSettings, JoinedFriend, NumberMatch } from '#shared/teammate/records/invites.ts';
import { apiCall } from '../../../core/service/api-client.ts';
import type { InviteApi } from './invites-api.ts';

export interface GrowApi {
  settings(): Promise<GrowSettings>;
  /** Answers the settings as they are then. */
  setFindable(isOn: boolean): Promise<GrowSettings>;
  match(hashes: string[]): Promise<NumberMatch[]>;
  /** Who has come by an invitation of the person's. */
  joined(): Promise<JoinedFriend[]>;
}

export function growApi(api: InviteApi = apiCall): GrowApi {
  const ask = teammateAsker(api);
  return {
    settings: () => ask('GET /teammate/grow/find', {}),
    setFindable: (findable) => ask('PUT /teammate/grow/find', {}, { body: { findable } }),
    match: async (hashes) => (await ask('POST /teammate/grow/match', {}, { body: { hashes } })).matches ?? [],
    joined: async () => (await ask('GET /teammate/grow/joined', {})).joined ?? [],
  };
}
