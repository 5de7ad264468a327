/** How the person likes to write in documents. The shell keeps the preferences and sends them whenever they change. */
import { DEFAULT_TYPING_PREFS, type DocTypingPrefs } from '#shared/documents/typing-prefs.ts';
import { docShellOn } from '../../core/frame/frame-state.ts';
import { onHostMessage } from '../../core/frame/host-link.ts';

/** The preferences that hold now. */
export function docTypingPrefsNow(): DocTypingPrefs {
  return prefs;
}

/** The word count, the proofing, the ruler and the linked values follow the preferences through this. */
export function followTypingPrefs(listener: (prefs: DocTypingPrefs) => void): void {
  followers.push(listener);
}

export function installTypingPreferences(): void {
  onHostMessage('doc:typing-prefs', (sent) => {
    prefs = { ...DEFAULT_TYPING_PREFS, ...sent };
    // The program's own proofing takes the place of the browser's.
    if (prefs.spellcheck && docShellOn) document.documentElement.setAttribute('spellcheck', 'false');
    else document.documentElement.removeAttribute('spellcheck');
    for (const follow of followers) {
      try {
        follow(prefs);
      } catch (error) {
        console.warn('[typing-prefs] a follower failed:', String(error).slice(0, 120));
      }
    }
  });
}

let prefs: DocTypingPrefs = { ...DEFAULT_TYPING_PREFS };
const followers: ((prefs: DocTypingPrefs) => void)[] = [];
