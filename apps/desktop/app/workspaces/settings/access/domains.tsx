// Email domains whose people may join by themselves.

import { X } from 'lucide-react';
import { type FormEvent, type ReactNode, useId, useState } from 'react';
import { Button, IconButton } from '../../../core/kit/controls/button.tsx';
import { Switch } from '../../../core/kit/controls/switch.tsx';
import { Row, Section } from '../../../core/kit/rows/rows.tsx';
import { ask } from '../../../core/service/ask.ts';
import { useTranslation } from '../../../core/words/provider.tsx';
import type { AccessDoor } from './use-access.ts';

/**
 * Manages the email domains that let people join, and the switch that turns this way in on or off.
 * Adding and removing both go through `save`, which fetches the current list, applies a change to
 * it and sends the whole list back. What the service answers is then shown, and `domainsFrom`
 * turns the typed text into domains beforehand.
 */
export function Domains({ door }: { door: AccessDoor }): ReactNode {
  const { t } = useTranslation();
  const id = useId();
  const [field, setField] = useState('');
  const { access, busy, here, run, show } = door;
  const { allowedDomains, domainJoinEnabled } = access;

  /** Of the list as it is now: another admin may have changed it since it was shown. */
  const save = (change: (now: readonly string[]) => readonly string[]): Promise<boolean> =>
    run(async () => {
      // The PATCH replaces the whole list, so starting from the one on screen would drop what
      // others added. If a.com is shown, b.com was added elsewhere and c.com is typed here, all
      // three are sent.
      const now = await ask('GET /workspaces/:workspace/access', here);
      const given = { body: { domains: change(now.allowedDomains) }, noRetry: true };
      const { allowedDomains } = await ask('PATCH /workspaces/:workspace/allowed-domains', here, given);
      show({ allowedDomains });
    }, 'access.saveFailed');
  const add = async (event: FormEvent): Promise<void> => {
    event.preventDefault();
    const domains = domainsFrom(field);
    if (busy || domains.length === 0) return;
    // The Set drops domains that are already listed or were typed twice. The field is emptied only
    // when `save` reports success, and only if nothing else was typed during the request; after a
    // failure the text stays for another try.
    if (await save((now) => [...new Set([...now, ...domains])])) setField((now) => (now === field ? '' : now));
  };
  const turn = (enabled: boolean) =>
    run(async () => {
      const given = { body: { enabled }, noRetry: true };
      await ask('PATCH /workspaces/:workspace/domain-join', here, given);
      // The switch follows `domainJoinEnabled`, not the click, so it moves only once the service
      // has accepted.
      show({ domainJoinEnabled: enabled });
    }, 'access.saveFailed');

  return (
    <Section title={t('access.domains')} testId="domains">
      <Row
        title={t('access.domainJoin')}
        sub={t('access.domainJoinSub')}
        control={
          <Switch
            isOn={domainJoinEnabled}
            label={t('access.domainJoin')}
            disabled={busy}
            onChange={(isOn) => void turn(isOn)}
          />
        }
      />
      {allowedDomains.map((domain) => (
        <Row
          key={domain}
          title={`@${domain}`}
          control={
            <IconButton
              label={t('access.removeDomain', { domain })}
              disabled={busy}
              onClick={() => void save((now) => now.filter((one) => one !== domain))}
            >
              <X size={16} />
            </IconButton>
          }
        />
      ))}
      <form onSubmit={add}>
        <Row
          stack
          labels={id}
          title={t('access.addDomain')}
          control={
            <>
              <input
                id={id}
                className="ds-field"
                dir="ltr"
                autoCapitalize="none"
                autoComplete="off"
                spellCheck={false}
                placeholder="example.com"
                value={field}
                onChange={(event) => setField(event.target.value)}
              />
              <Button look="outline" type="submit" disabled={busy || !field.trim()}>
                {t('access.add')}
              </Button>
            </>
          }
        />
      </form>
    </Section>
  );
}

/** "@Example.com, pat@other.org" names two; so does the address of a site. */
export function domainsFrom(typed: string): string[] {
  return typed
    .toLowerCase()
    .split(/[\s,;]+/)
    .map((piece) => piece.replace(/^(?:.*@|(?:https?:\/\/)?(?:www\.)?)/, '').replace(/[/?#].*$|\.$/, ''))
    .filter(Boolean);
}
