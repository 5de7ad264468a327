// The keys that open the search panel.
import type { ReactNode } from 'react';
import { isAppleSystem } from '#shared/frame/zoom-keys.ts';
import { Button } from '../../../core/kit/controls/button.tsx';
import { invokeHere, useMenubarPrefs } from '../../companion/status/menubar-prefs.ts';
import type { StepContext } from '../stack/step-context.ts';
import { SettingRow, SwitchRow } from '../you/setting-row.tsx';
import { FindsRow } from './finds-row.tsx';
import { KeyCaps } from './key-caps.tsx';
import { shortcutCaps } from './shortcut-caps.ts';
import { ShortcutChoices } from './shortcut-choices.tsx';
import { type SummonKey, useSummonKey } from './summon-key.ts';
import { SurfacesRows } from './surfaces.tsx';

/** What is offered when another program has the key. */
const FREE = ['Alt+Space', 'Control+Shift+Space', 'Control+Shift+K'];

/**
 * The first row is fixed. The key row waits for a view from useSummonKey, the one for finds needs
 * a host that can set it, and the login row needs a capability of the host. SurfacesRows is always
 * mounted and decides for itself what to draw.
 */
export function ShortcutRows({ ctx }: { ctx: StepContext }): ReactNode {
  const { t, say } = ctx;
  // Goes by the browser's navigator, while SummonKeyRow goes by the `os` that the program tells
  // of.
  const mac = isAppleSystem(navigator);
  // `v` is handed on once more after the spread below, because the check for null narrows that
  // property alone and not the object.
  const summon = useSummonKey();
  return (
    <>
      <SettingRow
        title={t('teammate.shortcuts.panel')}
        sub={t('teammate.shortcuts.panelLine')}
        control={<KeyCaps caps={shortcutCaps(mac ? 'Command+K' : 'Control+K', mac)} />}
      />
      {summon.v && <SummonKeyRow ctx={ctx} {...summon} v={summon.v} />}
      {ctx.host.mine?.finds?.set && <FindsRow {...ctx} finds={ctx.host.mine.finds} />}
      {ctx.host.caps.startAtLogin && <LoginRow ctx={ctx} />}
      <SurfacesRows t={t} onFailure={() => say(t('teammate.settings.saveFailed'))} />
    </>
  );
}

/** A teammate that isn't running finds nothing. */
function LoginRow({ ctx: { t, say } }: { ctx: StepContext }): ReactNode {
  const { p, set } = useMenubarPrefs(invokeHere());
  if (!p) return null;
  return (
    <SwitchRow
      title={t('teammate.w3.menubar.settings.login')}
      sub={t('teammate.w3.menubar.settings.loginSub')}
      act="start-at-login"
      isOn={p.login}
      onChange={async (on) => {
        // A falsy result counts as a failure and is told here, as this row gets no onFailure.
        if (!(await set({ login: on }))) say(t('teammate.w3.menubar.settings.loginFailed'));
      }}
    />
  );
}

/**
 * With the key on and its state "taken", the row shows the caps, the line that says so, and the
 * choices below. With the key off or "denied", a button stands in place of the caps.
 */
function SummonKeyRow(props: SummonKey & { ctx: StepContext; v: NonNullable<SummonKey['v']> }): ReactNode {
  const { ctx, v, pick, turnOn } = props;
  const { t, say } = ctx;
  const mac = v.os === 'mac';
  // The choices leave out the key that is taken: for "Alt+Space" two of the three remain, for
  // "cmd" all three, as it isn't among them.
  const isTaken = v.keyState === 'taken';
  const failed = (): void => say(t('teammate.settings.saveFailed'));
  // "denied" counts as off even while keyOn is true, because turnOn is the way to the permission.
  const isOff = !v.keyOn || v.keyState === 'denied';
  return (
    <>
      <SettingRow
        title={t('teammate.shortcuts.anywhere')}
        sub={t(isTaken ? 'teammate.shortcuts.taken' : 'teammate.shortcuts.anywhereLine')}
        control={
          isOff ? (
            <Button look="outline" onClick={() => turnOn().catch(failed)}>
              {t('teammate.shortcuts.turnOn')}
            </Button>
          ) : (
            <KeyCaps caps={shortcutCaps(v.key === 'cmd' ? 'Command' : v.key, mac)} />
          )
        }
      />
      {isTaken && (
        <SettingRow
          title={t('teammate.shortcuts.choose')}
          stack
          control={
            <ShortcutChoices
              free={FREE.filter((shortcut) => shortcut !== v.key)}
              mac={mac}
              useLabel={(caps) => t('teammate.shortcuts.use', { caps })}
              onPick={(shortcut) =>
                pick(shortcut).catch((error) => {
                  // The person is told here, and the error is thrown on so that ShortcutChoices
                  // can log it. Swallowed here, it would be missing from the log.
                  failed();
                  throw error;
                })
              }
            />
          }
        />
      )}
    </>
  );
}
