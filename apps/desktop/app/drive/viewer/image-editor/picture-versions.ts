// The versions of a picture while its editor is open, and the one request at a time that makes the next. A save in
// place writes over the file of an earlier version: that version's bytes are kept here, and are put back as soon as it
// is shown again. The file always holds what is on screen, unless somebody else has replaced it: theirs stays.
import { leafOf, parentOf } from '#shared/files/drive-path.ts';
import { cloudUploadBinary } from '#shared/files/sync/cloud-upload.ts';
import type { AdjustRecipe, CropRect, SaveAs, WrittenPicture } from '#shared/service/image-routes.ts';
import { showToast } from '../../../core/kit/notices/notices.ts';
import { createLogger } from '../../../core/log/logger.ts';
import { ApiError } from '../../../core/service/api-client.ts';
import { fetchFileBytes } from '../../../core/service/file-bytes.ts';
import { translateStandalone } from '../../../core/words/translate.ts';
import { cloudFolder } from '../../sync/cloud-folder.ts';
import { type DecodedPicture, readPicture } from './decode-picture.ts';
import {
  editErrorMessage,
  PictureReplaced,
  redrawImage,
  refineImage,
  saveAdjust,
  spotEdit,
} from './image-requests.ts';
import { exportMaskPng, maskDataUrl, measureCoverage, spotBounds } from './spot-mask.ts';
import type { SpotShape } from './spot-shape.ts';

export interface EditorVersion {
  key: string;
  kind: 'original' | 'spot' | 'whole' | 'redraw' | 'adjust';
  picture: DecodedPicture;
  /** What Vyr was asked for. */
  instruction?: string;
  spot?: { mask: string; bounds: CropRect | null };
}

export type Working = 'spot' | 'whole' | 'redraw' | 'copy' | 'save';

export interface VersionsState {
  /** Empty until the picture is read. */
  versions: readonly EditorVersion[];
  at: number;
  isUnreadable: boolean;
  working: Working | null;
  /** The spot's preview mask while it is being changed. */
  workingMask: string | null;
  /** The shown version has just landed. */
  hasLanded: boolean;
}

export type PictureVersions = ReturnType<typeof pictureVersions>;

const log = createLogger('image-editor');

/** Every change answers whether it was made; of a failure the person has been told. */
export function pictureVersions(firstKey: string, onWrote: (key: string) => void) {
  let state: VersionsState = {
    versions: [],
    at: 0,
    isUnreadable: false,
    working: null,
    workingMask: null,
    hasLanded: false,
  };
  const hearers = new Set<() => void>();
  /** The version whose bytes a file holds now. */
  const inFile = new Map<string, EditorVersion>();

  function set(change: Partial<VersionsState>): void {
    state = { ...state, ...change };
    for (const hear of hearers) hear();
  }

  async function open(): Promise<void> {
    set({ isUnreadable: false });
    try {
      const first: EditorVersion = { key: firstKey, kind: 'original', picture: await readPicture(firstKey) };
      inFile.set(firstKey, first);
      set({ versions: [first], at: 0 });
    } catch {
      log.warn('[image-editor] the picture could not be read');
      set({ isUnreadable: true });
    }
  }

  /** Runs one request on the shown version. */
  async function run(working: Working, request: (cur: EditorVersion) => Promise<unknown>): Promise<boolean> {
    const cur = state.versions[state.at];
    if (!cur || state.working) return false;
    const began = performance.now();
    set({ working, hasLanded: false });
    try {
      await putBack(cur);
      await request(cur);
      return true;
    } catch (error) {
      const status = error instanceof ApiError ? error.status : null;
      log.warn(FAILURES[working], { status, ms: Math.round(performance.now() - began), working });
      showToast(editErrorMessage(error, translateStandalone), { kind: 'error' });
      return false;
    } finally {
      set({ working: null, workingMask: null });
    }
  }

  /** What follows changes the file itself. */
  async function putBack(version: EditorVersion): Promise<void> {
    const { key, picture } = version;
    const held = inFile.get(key);
    if (held && !(await isStill(key, held.picture.bytes))) throw new PictureReplaced();
    if (held === version) return;
    const bytes = new Uint8Array(await picture.bytes.arrayBuffer());
    const isBack = await cloudUploadBinary(cloudFolder(parentOf(key)), leafOf(key), bytes);
    if (!isBack) throw new Error('The version could not be put back');
    inFile.set(key, version);
    onWrote(key);
  }

  /** The new version follows the shown one; those that were undone are dropped. */
  async function land({ key }: WrittenPicture, made: Omit<EditorVersion, 'key' | 'picture'>): Promise<void> {
    inFile.delete(key);
    onWrote(key);
    const version = { ...made, key, picture: await readPicture(key) };
    inFile.set(key, version);
    set({ versions: [...state.versions.slice(0, state.at + 1), version], at: state.at + 1, hasLanded: true });
  }

  return {
    open,
    get: () => state,
    subscribe(hear: () => void): () => void {
      hearers.add(hear);
      return () => hearers.delete(hear);
    },

    /** Without its bytes in the file, the version before stays. */
    async goVersion(at: number): Promise<void> {
      const [before, next] = [state.at, state.versions[at]];
      if (!next || state.working) return;
      set({ at, hasLanded: false });
      if (inFile.get(next.key) !== next && !(await run('save', async () => {}))) set({ at: before });
    },

    changeSpot: (shapes: readonly SpotShape[], instruction: string) =>
      run('spot', async ({ key, picture: { natural } }) => {
        const began = performance.now();
        const aspect = natural.width / natural.height;
        const spot = { mask: maskDataUrl(shapes, aspect), bounds: spotBounds(shapes, aspect) };
        set({ workingMask: spot.mask });
        const mask = await exportMaskPng(shapes, natural.width, natural.height);
        await land(await spotEdit(key, mask, instruction), { kind: 'spot', instruction, spot });
        if (!log.isEnabled('debug')) return;
        const coverage = Number(measureCoverage(shapes, aspect).toFixed(3));
        log.debug('[image-spot] landed', { ms: Math.round(performance.now() - began), coverage });
      }),

    changeWhole: (instruction: string) =>
      run('whole', async ({ key }) =>
        land(await refineImage(key, instruction), { kind: 'whole', instruction }),
      ),

    runRedraw: () => run('redraw', async ({ key }) => land(await redrawImage(key), { kind: 'redraw' })),

    runSave: (recipe: AdjustRecipe, saveAs: SaveAs, onCopySaved: (key: string) => void) =>
      run(saveAs === 'copy' ? 'copy' : 'save', async (cur) => {
        const { key, kind } = cur;
        // What was there before this editing has no other way back, once the editor is closed.
        const isFirst = kind === 'original' && !state.versions.some((one) => one !== cur && one.key === key);
        const written = await saveAdjust(key, recipe, saveAs, isFirst && saveAs === 'replace');
        if (saveAs !== 'copy') return land(written, { kind: 'adjust' });
        onWrote(written.key);
        onCopySaved(written.key);
      }),
  };
}

/** A colleague or another program may have put another picture there, which nobody here has seen. */
async function isStill(key: string, seen: Blob): Promise<boolean> {
  const now = new Uint8Array(await fetchFileBytes(key));
  const before = new Uint8Array(await seen.arrayBuffer());
  return now.length === before.length && now.every((byte, at) => byte === before[at]);
}

const FAILURES: Record<Working, string> = {
  spot: '[image-spot] failed',
  whole: '[image-refine] failed',
  redraw: '[image-redraw] failed',
  copy: '[image-adjust] save failed',
  save: '[image-adjust] save failed',
};
