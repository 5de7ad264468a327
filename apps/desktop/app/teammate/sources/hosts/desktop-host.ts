// The computer's own program looks.
import type { TeammateW3 } from '#shared/shell/teammate-agent.ts';
import type { SourcesVerbs } from '#shared/teammate/records/elsewhere.ts';
import { restoreBridgeError } from '../../hosts/bridge-errors.ts';
import type { SourcesHost } from './sources-host.ts';

/**
 * Offers neither `pickAndGrant` nor `chooseDrive`, and `picks` is false: here a look begins with
 * `grant`, for one of the suggestions.
 */
export function desktopSourcesHost(agent: Pick<TeammateW3, 'invoke'>): SourcesHost {
  // The verb completes the channel's name, so "view" is invoked as "w3:sources:view".
  // `SourcesVerbs` ties each verb to its arguments and its answer.
  async function ask<Verb extends keyof SourcesVerbs>(
    verb: Verb,
    ...given: Parameters<SourcesVerbs[Verb]>
  ): Promise<ReturnType<SourcesVerbs[Verb]>> {
    try {
      // The `await` has to stay inside the `try`: a promise returned as it is would reject past
      // the `catch`, and its error would not be restored.
      return (await agent.invoke(`w3:sources:${verb}`, ...given)) as ReturnType<SourcesVerbs[Verb]>;
    } catch (error) {
      throw restoreBridgeError(error);
    }
  }
  return {
    kind: 'desktop',
    picks: false,
    suggest: (context) => ask('suggest', context),
    grant: (targetId, suggestionId) => ask('grant', { targetId, suggestionId }),
    view: (targetId) => ask('view', { targetId }),
    end: (targetId, reason) => ask('end', { targetId, reason }),
    async send(targetId, ref, confirmed) {
      await ask('send', { targetId, ref, ...(confirmed && { confirmed }) });
    },
    async share(targetId) {
      await ask('share', { targetId });
    },
    activity: () => ask('activity'),
  };
}
