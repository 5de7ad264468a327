// Whom the person doesn't want to hear of any more: the service keeps the lists and refuses what those people send.
import type { AskTeammate } from '#shared/teammate/ask-service.ts';
import type { TeammateHost } from './teammate-host.ts';

type Blocking = Required<
  Pick<
    TeammateHost,
    'giftBlocks' | 'blockGifts' | 'unblockGifts' | 'blockPerson' | 'blockedPeople' | 'unblockPerson'
  >
>;

export function blocking(ask: AskTeammate): Blocking {
  return {
    giftBlocks: async () => (await ask('GET /teammate/gift-blocks', {})).people,
    async blockGifts(user) {
      await ask('PUT /teammate/gift-blocks/:user', { user }, { body: {} });
    },
    async unblockGifts(user) {
      await ask('DELETE /teammate/gift-blocks/:user', { user });
    },
    blockPerson: (user, report) =>
      ask('PUT /teammate/blocks/:user', { user }, { body: report ? { report } : {} }),
    blockedPeople: async () => (await ask('GET /teammate/blocks', {})).people,
    async unblockPerson(user) {
      await ask('DELETE /teammate/blocks/:user', { user });
    },
  };
}
