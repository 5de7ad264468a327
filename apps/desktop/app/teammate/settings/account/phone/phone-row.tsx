// The account's phone number in the settings: whoever has it in their contacts can find the person by it.
import { type ReactNode, useId, useState } from 'react';
import { withLatinDigits } from '#shared/sheets/formula/numeric-text.ts';
import type { PhoneConfig } from '../../../../accounts/phone/phone-requests.ts';
import { lazyNamed } from '../../../../core/host/lazy-named.ts';
import { Button } from '../../../../core/kit/controls/button.tsx';
import { DrawnCheck } from '../../../../core/kit/marks/drawn-check.tsx';
import type { StepContext } from '../../stack/step-context.ts';
import { PhoneIcon } from '../../you/glyphs.tsx';
import { SettingRow } from '../../you/setting-row.tsx';
import { CodeStep } from '../code-step.tsx';
import { SureRow } from '../sure-row.tsx';
import { usePhoneFacts, usePhoneNumber } from './use-phone-number.ts';

// The rules of all countries' numbers are large.
const PhoneField = lazyNamed(() => import('../../../../accounts/phone/phone-field.tsx'), 'PhoneField');
const WholeNumber = lazyNamed(() => import('./whole-number.tsx'), 'WholeNumber');

export function PhoneRow({ ctx }: { ctx: StepContext }): ReactNode {
  const facts = usePhoneFacts();
  if (!facts?.config || (!facts.config.enabled && !facts.phone)) return null;
  return <PhoneGroup ctx={ctx} config={facts.config} phone={facts.phone} />;
}

interface GroupProps {
  ctx: StepContext;
  config: PhoneConfig;
  phone: string | null;
}

function PhoneGroup({ ctx, config, phone }: GroupProps): ReactNode {
  const { t } = ctx;
  const group = usePhoneNumber(ctx, config);
  /** Null before the question was asked. */
  const [isRemoving, setRemoving] = useState<boolean | null>(null);
  const { remove, stage, signIn } = group;
  if (isRemoving && phone) {
    return (
      <SureRow
        ctx={ctx}
        title={t('teammateStandalone.phone.removeTitle')}
        sub={t('teammateStandalone.phone.removeLine')}
        go={t('teammateStandalone.phone.remove')}
        action={remove}
        onEnd={() => setRemoving(false)}
      >
        {signIn}
      </SureRow>
    );
  }
  if (stage === 'code') return <CodeStage ctx={ctx} group={group} />;
  if (!phone) return <NumberStage ctx={ctx} group={group} config={config} />;
  return (
    <SettingRow
      face={<PhoneIcon />}
      title={<WholeNumber number={phone} />}
      sub={
        <>
          {group.isFresh && <DrawnCheck size={15} />} {t('teammateStandalone.phone.linkedLine')}
        </>
      }
      control={
        <Button testId="phone-remove" autoFocus={isRemoving === false} onClick={() => setRemoving(true)}>
          {t('teammateStandalone.phone.remove')}
        </Button>
      }
    />
  );
}

type Group = ReturnType<typeof usePhoneNumber>;

function NumberStage({ ctx: { t, locale }, group, config }: Omit<GroupProps, 'phone'> & { group: Group }) {
  const problemId = useId();
  const { send, number, country, setNumber, setCountry, signIn } = group;
  const form = (
    <form
      className="tt-account-form"
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        void send.run();
      }}
    >
      <PhoneField
        {...{ locale, country }}
        countries={config.countries}
        value={number}
        bad={send.failure !== null}
        busy={send.isBusy}
        describedBy={problemId}
        countryLabel={t('phoneSignIn.country')}
        numberLabel={t('phoneSignIn.number')}
        onCountry={setCountry}
        onValue={setNumber}
      />
      <Button type="submit" look="outline" busy={send.isBusy} disabled={!number.trim()} testId="phone-send">
        {t('phoneSignIn.sendCode')}
      </Button>
      <p id={problemId} role="alert" className="ds-problem">
        {send.failure}
      </p>
    </form>
  );
  return (
    <>
      <SettingRow
        stack
        title={t('teammateStandalone.phone.title')}
        sub={t('teammateStandalone.phone.line')}
        control={form}
      />
      {signIn}
    </>
  );
}

function CodeStage({ ctx: { t }, group }: { ctx: StepContext; group: Group }): ReactNode {
  const { confirm, code, setCode, number, setStage, signIn } = group;
  const form = (
    <div className="tt-account-code">
      <CodeStep
        code={code}
        onCode={(typed) => setCode(withLatinDigits(typed).replace(/\D/g, '').slice(0, 6))}
        busy={confirm.isBusy}
        problem={confirm.failure}
        onSubmit={() => void (/^\d{6}$/.test(code) && confirm.run(code))}
      />
      <Button onClick={() => setStage('view')}>{t('teammateStandalone.phone.other')}</Button>
    </div>
  );
  return (
    <>
      <SettingRow
        stack
        title={t('teammateStandalone.phone.title')}
        sub={t('teammateStandalone.phone.sentLine', { number })}
        control={form}
      />
      {signIn}
    </>
  );
}
