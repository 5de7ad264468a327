// "Never send my bank details" holds also for what the person sends by themself: no rule is forgotten because nobody has asked.
import type { OwnSend } from '#shared/teammate/records/own-sends.ts';
import type { RuledAsk } from '#shared/teammate/standing/verdict.ts';
import type { AgentCore, FileHere } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import { ruledFile } from '../rules/ruled-file.ts';

/** Fails with "LOCKED" when a rule keeps the file from one of those to whom it is to go. */
export async function refuseLocked(core: AgentCore, order: OwnSend, file: FileHere): Promise<void> {
  const { book, locks } = core.rules;
  if (!book.list().some(({ effect, enabled }) => effect === 'lock' && enabled)) return;
  const [found] = await core.search.own.about([file.ref], []);
  const ruled = found ? ruledFile(core, found) : { path: file.path, name: file.name };
  if ((await receiversOf(core, order)).some((one) => locks(ruled, one))) throw new AgentError('LOCKED', 403);
}

/** As if each of them had asked. */
async function receiversOf({ service }: AgentCore, { to, workspaceId }: OwnSend): Promise<RuledAsk[]> {
  if (!service) return [];
  const about = { workspaceId, scope: 'person', self: false, autoSendAllowed: false } as const;
  if ('userId' in to) {
    const { connections } = await service.ask('GET /teammate/connections', {});
    const found = connections.find(
      ({ person, firm }) => person?.userId === to.userId && firm.workspaceId === workspaceId,
    );
    return [{ ...about, requesterId: to.userId, connectionId: found?.id ?? null }];
  }
  const { people } = await service.ask(
    'GET /teammate/workspaces/:workspace/people',
    { workspace: workspaceId },
    { query: {} },
  );
  return people.flatMap(({ userId, isMe }) =>
    isMe ? [] : [{ ...about, requesterId: userId, connectionId: null }],
  );
}
