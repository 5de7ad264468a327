// The area "menubar": what the person has set for the teammate's quiet mark, and whether the program starts with the computer.
import type { MenubarPrefs } from '#shared/teammate/records/menubar.ts';
import type { AgentCore } from '../agent-core.ts';
import { AgentError } from '../agent-error.ts';
import type { Verbs } from '../areas.ts';

export async function menubarVerbs(core: AgentCore): Promise<Verbs> {
  const kept = await core.store('menubar', { notify: false });
  const { startsAtLogin } = core.desk;
  const prefs = async (): Promise<MenubarPrefs> => ({
    notify: kept.value.notify,
    login: (await startsAtLogin?.get()) ?? false,
  });
  return {
    prefs,
    async 'prefs-set'(given) {
      const { notify } = Object(given) as { notify?: unknown };
      if (typeof notify === 'boolean') {
        kept.value.notify = notify;
        await kept.keep();
      }
      return prefs();
    },
    async 'login-set'(given) {
      if (!startsAtLogin) throw new AgentError('NOT_HERE', 501);
      await startsAtLogin.set((Object(given) as { on?: unknown }).on === true);
      return prefs();
    },
  };
}
