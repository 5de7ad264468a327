// In a browser, the page's own worker looks through the one folder that the person picks, or through files of their Drive.
import type { LookOffer, LookView } from '#shared/teammate/records/elsewhere.ts';
import { chooseFromDrive, type SourcesCall } from '../drive/choose-from-drive.ts';
import { driveStatus } from '../drive/drive-status.ts';
import type { PickFolder } from './pick-folder.ts';
import { SourcesError, type SourcesHost } from './sources-host.ts';

export interface WebSourcesOptions {
  /** Calls the worker by a method's name. */
  call: SourcesCall;
  /** Null where no folder can be picked. */
  pickFolder: PickFolder | null;
  /** Whether files of a Drive can be chosen. */
  drive?: boolean;
}

export function webSourcesHost({
  call,
  pickFolder,
  drive = driveStatus().enabled,
}: WebSourcesOptions): SourcesHost {
  const view = (targetId: string) => call('sources.view', targetId) as Promise<LookView | null>;
  return {
    kind: 'web',
    picks: true,
    async suggest(context) {
      const offer = (await call('sources.suggest', context)) as LookOffer;
      // Without a folder picker, there is only the Drive.
      return pickFolder ? offer : { ...offer, suggestions: [] };
    },
    async grant() {
      throw new SourcesError('PICK_ONLY');
    },
    ...(pickFolder && {
      async pickAndGrant(targetId) {
        let folder: FileSystemDirectoryHandle | null;
        try {
          folder = await pickFolder();
        } catch (error) {
          if (Object(error).code === 'CANCELLED') return null;
          throw error;
        }
        const granted = call('sources.grantPick', targetId, folder);
        // From here on, only the worker has it.
        folder = null;
        return (await granted) as LookView | null;
      },
    }),
    ...(drive && {
      async chooseDrive(targetId) {
        const { state } = await chooseFromDrive(targetId, call);
        if (state === 'blocked') throw new SourcesError('DRIVE_BLOCKED');
        return state === 'ready' ? view(targetId) : null;
      },
    }),
    view,
    end: (targetId, reason) => call('sources.end', targetId, reason) as Promise<LookView | null>,
    async send(targetId, ref, confirmed) {
      await call('sources.send', targetId, ref, ...(confirmed ? [confirmed] : []));
    },
    async share() {},
    activity: () => call('sources.activity') as Promise<{ looking: string[] }>,
  };
}
