// The person who is signed in signs in once more.
import { sendSignInCode, signInWithCode } from '../../../../accounts/codes/code-requests.ts';
import { sendPhoneCode, signInWithPhoneCode } from '../../../../accounts/phone/phone-requests.ts';
import { keepSignIn } from '../../../../accounts/sign-in/keep-sign-in.ts';
import { attemptLogin } from '../../../../accounts/sign-in/sign-in-requests.ts';
import { apiBase } from '../../../../core/service/api-address.ts';
import { ask } from '../../../../core/service/ask.ts';
import { syncAuthCookie } from '../../../../core/session/auth-token.ts';
import { session } from '../../../../core/session/session.ts';

/** Its message is the key of what people are told. */
export class AgainProblem extends Error {}

export async function byPassword(email: string, password: string): Promise<void> {
  const outcome = await attemptLogin(email, password);
  if (outcome.kind === 'ok') return keep(outcome.token, outcome.user.id);
  const isOffline = outcome.kind === 'error' && outcome.status === null && outcome.message === null;
  throw new AgainProblem(isOffline ? OFFLINE : 'teammateStandalone.again.wrongPassword');
}

/** To the address; to the account's number where it has none. */
export async function sendCode(email: string | null, locale: string): Promise<void> {
  if (!email) {
    const { phone, country } = await ownNumber();
    const sent = await sendPhoneCode(apiBase(), phone, country, locale);
    if (!sent.ok) throw new AgainProblem(sent.problem);
    return;
  }
  const sent = await sendSignInCode(apiBase(), email, locale).catch(() => null);
  if (!sent) throw new AgainProblem(OFFLINE);
  if (!sent.ok || sent.noAccount) throw new AgainProblem('teammateStandalone.err.generic');
}

export async function byCode(email: string | null, code: string): Promise<void> {
  const own = email ? null : await ownNumber();
  const checked = await (own
    ? signInWithPhoneCode(apiBase(), { ...own, code, acceptedTerms: true })
    : signInWithCode(apiBase(), email!, code)
  ).catch(() => null);
  if (!checked) throw new AgainProblem(OFFLINE);
  if (!checked.ok) throw new AgainProblem('teammateStandalone.phone.errWrong');
  await keep(checked.result.token, checked.result.user.id);
}

const OFFLINE = 'teammateStandalone.signin.offline';

async function keep(token: string, userId: unknown): Promise<void> {
  if (userId !== session.get().user?.id) throw new AgainProblem('teammateStandalone.err.generic');
  keepSignIn(token);
  // What comes next may carry no token of its own.
  await syncAuthCookie();
}

async function ownNumber(): Promise<{ phone: string; country: string }> {
  const { phone } = await ask('GET /teammate/account/phone', {}, { silent: true });
  const { countryOf } = await import('../../../../accounts/phone/phone-numbers.ts');
  const country = phone && countryOf(phone);
  if (!country) throw new AgainProblem('teammateStandalone.err.generic');
  return { phone, country };
}
