// The gallery of designs, joined to the create flow that holds its picker and its search.
import { afterMove } from '#shared/files/drive-path.ts';
import type { Store } from '../../../core/store.ts';
import { STOP_AI_EVENT, sendWindowEvent } from '../../../core/window-events.ts';
import { designGallery } from '../../../create/gallery/design-gallery.ts';
import type { KitChoice } from '../../../create/gallery/gallery-state.ts';
import type { ParkedBuilds } from '../../../create/gallery/parked-builds.ts';
import { castReel } from '../../../create/reel/cast.ts';
import { onPathMove, pathLater } from '../../files/path-moves.ts';
import { type CreateFlow, createFlow, galleryOffer } from '../flow/flow-state.ts';
import { answerParked } from './parked-choice.ts';

/** Takes up a build that nobody in this window watches any more. The tray sets it. */
export const parked: { resumeWithPick?: ParkedBuilds['resumeWithPick'] } = {};

export const gallery = designGallery({
  picker: partOf('kitPicker'),
  search: partOf('kitSearch'),
  streamOpen: () => createFlow.get().run !== null,
  resumeParked: async (folderPath, choice) => {
    if (!(await answerParked(folderPath, choice))) parked.resumeWithPick?.(folderPath, choice);
  },
  warmPicker: () => import('../../../create/picker/template-kit-picker.tsx'),
  castReel: (run, { audienceHint: audience, visualFormat }) =>
    void castReel(run, { audience }, 'open', visualFormat),
});

/** The build that was given up before anything was written. */
let abandoned: string | null = null;

/** The folder that a design is chosen for goes by its first name until there is one. */
let awaited: { folderPath: string; pathNow(): string } | null = null;

const nameNow = (folderPath: string): string =>
  awaited?.folderPath === folderPath ? awaited.pathNow() : folderPath;

/** The build of this folder waits for a design: whoever closes the flow now stops it. */
export function awaitDesign(folderPath: string): void {
  awaited = { folderPath, pathNow: pathLater(folderPath) };
  gallery.awaitChoice(folderPath);
  galleryOffer.set({
    cancel() {
      const waiting = gallery.cancel();
      if (!waiting) return null;
      const stop = () => {
        abandoned = nameNow(waiting);
        sendWindowEvent(STOP_AI_EVENT);
      };
      return { stop };
    },
  });
}

/** True once for each. */
export function takeAbandoned(folderPath: string): boolean {
  const isIt = abandoned === folderPath;
  if (isIt) abandoned = null;
  return isIt;
}

/** What was chosen for each folder, for a build that is taken up again there, also after a reload. */
const TOLD_KEY = 'lx_designs_told';

function told(): Record<string, KitChoice | null> {
  try {
    return { ...JSON.parse(sessionStorage.getItem(TOLD_KEY) ?? '{}') };
  } catch {
    return {};
  }
}

function keepTold(choices: Record<string, KitChoice | null>): void {
  try {
    sessionStorage.setItem(TOLD_KEY, JSON.stringify(choices));
  } catch {
    // A build that is taken up again then asks for a design.
  }
}

onPathMove((from, to) => {
  const choices = Object.entries(told());
  keepTold(Object.fromEntries(choices.map(([folder, choice]) => [afterMove(folder, from, to), choice])));
});

/** Null: it was to have none. Undefined when nobody was asked. */
export function designTold(folderPath: string): KitChoice | null | undefined {
  return told()[folderPath];
}

/** Null: the build gets no design. */
export async function tellDesign(folderPath: string, choice: KitChoice | null, note?: string): Promise<void> {
  keepTold({ ...told(), [nameNow(folderPath)]: choice });
  galleryOffer.set(null);
  createFlow.update((flow) => ({ ...flow, kitPicker: null, kitSearch: null }));
  const { slug = null, revision, chosenTheme: theme } = choice ?? {};
  await gallery.recordChoice(folderPath, slug, { revision, theme, note });
}

/** A part of the flow as a store of its own. Once the flow has ended, nothing brings it back. */
function partOf<K extends keyof CreateFlow>(name: K): Pick<Store<CreateFlow[K]>, 'get' | 'update'> {
  return {
    get: () => createFlow.get()[name],
    update: (change) =>
      createFlow.update((flow) => {
        const part = change(flow[name]);
        return Object.is(part, flow[name]) ? flow : { ...flow, [name]: part };
      }),
  };
}
