// Keeps the picture model on its way to the phone: starts its download, looks again while it is held, and asks nobody twice.
import { deviceStorage } from '../../../core/host/device-storage.ts';
import { createStore, type Readable } from '../../../core/store.ts';
import type { PhoneBridge } from '../native/capabilities.ts';
import { callCode, log } from '../native/phone-log.ts';
import type { PhoneMediaConfig } from '../search/media-config.ts';
import { isGranted } from '../search/section-view.ts';
import {
  MODEL_HELD_POLL_MS,
  MODEL_POLL_MS,
  type ModelAction,
  type ModelAsk,
  type ModelLine,
  modelLine,
  nextModelAction,
  type PhoneModelFacts,
} from './model-facts.ts';
import {
  applyPhoneEngine,
  type EngineGlobal,
  engineFlagsAt,
  FLAGS_AT,
  phoneModelFiles,
} from './model-files.ts';

export interface PhoneModel {
  /** The model is coming to this phone, or here. */
  coming: boolean;
  /** "ready" once it can look at pictures. */
  meaning: string | null;
  line: ModelLine | null;
  /** The size of its download. */
  bytes: number | null;
  /** How much of its download lies on the phone. */
  onPhone: number | null;
}

export const NO_MODEL: PhoneModel = { coming: false, meaning: null, line: null, bytes: null, onPhone: null };

export interface ModelKeeper {
  view: Readable<PhoneModel>;
  /** Works until the function that it answers is called. */
  keep(): () => void;
  answer(why: ModelAsk, answer: 'yes' | 'no'): void;
}

const ANSWERS_KEY = 'teammate:photo-model-answers';

export function modelKeeper(
  bridge: PhoneBridge,
  loadConfig: () => Promise<PhoneMediaConfig | null>,
  storage = deviceStorage(),
): ModelKeeper {
  const view = createStore(NO_MODEL);
  const answers = readAnswers(storage);
  let keepers = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let fails = 0;
  let lastFailAt: number | null = null;
  /** A later look makes an earlier one void. */
  let run = 0;

  async function look(): Promise<void> {
    clearTimeout(timer);
    const own = ++run;
    const isOver = (): boolean => own !== run || keepers === 0;
    try {
      const [config, status, told] = await Promise.all([
        loadConfig(),
        bridge.call('photos.status', null),
        bridge.call('photos.model', {}),
      ]);
      if (isOver()) return;
      const files = phoneModelFiles(config);
      const facts: PhoneModelFacts = {
        canModel: told.can === true,
        published: files !== null,
        photosOn: isGranted(status),
        meaning: told.meaning ?? 'none',
        inFlight: false,
        wait: told.wait ?? null,
        answers,
        fails,
        lastFailAt,
        now: Date.now(),
        progress: told.progress ?? 0,
      };
      view.set({
        coming: facts.canModel && facts.published && facts.photosOn,
        meaning: facts.meaning,
        line: modelLine(facts),
        bytes: files?.bytes ?? null,
        onPhone: told.onPhone ?? null,
      });
      const action = nextModelAction(facts);
      if (action.do === 'start' && files) {
        const { do: _, ...allowed } = action;
        applyPhoneEngine(engineFlagsAt(config, FLAGS_AT), globalThis as EngineGlobal);
        await bridge.call('photos.model', { start: { name: files.name, files: files.files, ...allowed } });
        fails = 0;
      }
      // Whoever allows photos later gets the model, too.
      if (!isOver() && facts.meaning !== 'ready') {
        timer = setTimeout(look, recheckOf(action));
      }
    } catch (error) {
      fails++;
      lastFailAt = Date.now();
      log.warn('picture model not started', { code: callCode(error), fails });
      if (!isOver()) timer = setTimeout(look, MODEL_POLL_MS);
    }
  }

  return {
    view,
    keep() {
      if (!bridge.has('photos.model') || !bridge.has('photos.status')) return () => {};
      if (keepers++ === 0) void look();
      return () => {
        if (--keepers === 0) clearTimeout(timer);
      };
    },
    answer(why, answer) {
      answers[why] = answer;
      try {
        storage?.setItem(ANSWERS_KEY, JSON.stringify(answers));
      } catch {
        // It holds until the page goes.
      }
      void look();
    },
  };
}

function recheckOf(action: ModelAction): number {
  if (action.do === 'wait') return action.recheckMs;
  return action.do === 'start' ? MODEL_POLL_MS : MODEL_HELD_POLL_MS;
}

function readAnswers(storage: Storage | null): PhoneModelFacts['answers'] {
  try {
    return { ...JSON.parse(storage?.getItem(ANSWERS_KEY) ?? '{}') };
  } catch {
    return {};
  }
}
