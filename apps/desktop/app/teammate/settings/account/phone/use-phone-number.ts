// Links a number to the account, by a code that is sent to it, and takes it away again.
import { useState } from 'react';
import type { PhoneConfig } from '../../../../accounts/phone/phone-requests.ts';
import { createLogger } from '../../../../core/log/logger.ts';
import { apiBase } from '../../../../core/service/api-address.ts';
import { ask } from '../../../../core/service/ask.ts';
import { useAction } from '../../../../core/service/use-action.ts';
import { useAnswer } from '../../../../core/service/use-answer.ts';
import { useStore } from '../../../../core/store.ts';
import { errorWords } from '../../stack/error-words.ts';
import type { StepContext } from '../../stack/step-context.ts';
import { failure } from '../../teams/failure.ts';
import { useFreshSignIn } from '../sign-in-again/fresh-sign-in.tsx';
import { ownPhone } from './own-phone.ts';
import { startProblem, verifyProblem } from './phone-problems.ts';

const log = createLogger('teammate');
const ONCE = { noRetry: true, silent: true } as const;

/** Both are null until they were read, and where nobody can be asked. */
export function usePhoneFacts(): { config: PhoneConfig | null; phone: string | null } | null {
  const mine = useStore(ownPhone);
  const read = useAnswer(
    'tm-phone',
    'mine',
    async (signal) => {
      const { fetchPhoneConfig } = await import('../../../../accounts/phone/phone-requests.ts');
      const [config, own] = await Promise.all([
        fetchPhoneConfig(apiBase()),
        ask('GET /teammate/account/phone', {}, { signal, silent: true }),
      ]);
      ownPhone.set(own);
      return config;
    },
    '',
  );
  return read.answer && mine ? { config: read.answer, phone: mine.phone } : null;
}

export function usePhoneNumber({ t, locale, say }: StepContext, config: PhoneConfig) {
  const [stage, setStage] = useState<'view' | 'code'>('view');
  const [number, setNumber] = useState('');
  const [country, setCountry] = useState(config.defaultCountry);
  const [code, setCode] = useState('');
  const [isFresh, setFresh] = useState(false);
  const again = useFreshSignIn();
  const given = { phone: number.trim(), country };

  const send = useAction(
    'tm-phone',
    async () => {
      const { e164If } = await import('../../../../accounts/phone/phone-numbers.ts');
      if (!e164If(number, country)) throw Object.assign(new Error('no number'), NO_NUMBER);
      const body = { ...given, locale };
      await again.run(() => ask('POST /teammate/account/phone/start', {}, { body, ...ONCE }));
      setCode('');
      setStage('code');
      log.info('[tm-phone] link code requested');
    },
    (error) => t(startProblem(failure(error).status, dataOf(error))),
  );
  const confirm = useAction(
    'tm-phone',
    async (typed: string) => {
      const body = { ...given, code: typed };
      ownPhone.set(await again.run(() => ask('POST /teammate/account/phone/verify', {}, { body, ...ONCE })));
      setStage('view');
      setNumber('');
      setFresh(true);
      say(t('teammateStandalone.phone.addedSay'));
      log.info('[tm-phone] linked from You');
    },
    (error) => {
      setCode('');
      return t(verifyProblem(failure(error).status, dataOf(error)));
    },
  );
  const remove = useAction(
    'tm-phone',
    async () => {
      ownPhone.set(await again.run(() => ask('DELETE /teammate/account/phone', {}, ONCE)));
      setFresh(false);
      say(t('teammateStandalone.phone.removed'));
      log.info('[tm-phone] removed from You');
    },
    (error) =>
      failure(error).error === 'OnlyWayIn' ? t('teammateStandalone.phone.onlyWayIn') : errorWords(t, error),
  );
  return {
    stage,
    setStage,
    number,
    setNumber,
    country,
    setCountry,
    code,
    setCode,
    isFresh,
    send,
    confirm,
    remove,
    /** To be drawn: the person has to sign in again first. */
    signIn: again.sheet,
  };
}

const NO_NUMBER = { status: 400, data: { error: 'InvalidPhone' } };
const dataOf = (error: unknown): unknown => (Object(error) as { data?: unknown }).data;
