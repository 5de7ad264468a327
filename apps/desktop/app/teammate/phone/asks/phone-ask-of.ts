// Reads what the person types for the phone's photos. The reader knows many languages and is large: it comes with the first
// ask.
import { createLogger } from '../../../core/log/logger.ts';
import { engineFlagsAt, FLAGS_AT } from '../model/model-files.ts';
import { phoneMediaConfig } from '../search/media-config.ts';
import type { PhoneAsk } from './read-phone-ask.ts';

const log = createLogger('phone-media');

/** The service can switch the newer rules off by it, should they misread what people ask for. */
const SPRINT_FLAG = 'LX_PHOTO_ASK_SPRINT';

const load = () =>
  Promise.all([
    import('#shared/asks/reader/read-ask.ts'),
    import('./occasions.ts'),
    import('#shared/asks/reader/ask-sprint.ts'),
  ]);
let loading: ReturnType<typeof load> | null = null;

/** Null when it can't be read: then the words are searched for as they stand. */
export async function phoneAskOf(q: string, appLang: string): Promise<PhoneAsk | null> {
  try {
    loading ??= load();
    const [[{ readAsk }, { readPhoneAskWith }, { setAskSprint }], config] = await Promise.all([
      loading,
      phoneMediaConfig(),
    ]);
    setAskSprint(engineFlagsAt(config, FLAGS_AT)[SPRINT_FLAG] !== '0');
    const now = Date.now();
    return readPhoneAskWith(q, (text) => readAsk(text, now), now, { appLang });
  } catch (error) {
    loading = null;
    log.warn('[phone-media] ask not read', { code: error instanceof Error ? error.name : 'error' });
    return null;
  }
}
