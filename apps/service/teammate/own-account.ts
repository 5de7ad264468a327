// The number by which others find a person. It is theirs once they have typed the code that was sent to it.
import { type CountryCode, parsePhoneNumberFromString } from 'libphonenumber-js/min';
import type { OwnAccountRoutes, OwnPhone } from '#shared/service/own-account.ts';
import type { Person } from '../accounts/people.ts';
import { PHONE_COUNTRIES } from '../accounts/phone-routes.ts';
import { type PersonsCall, type RoutesFor, signedIn } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import type { TeammateWorld } from './teammate-area.ts';

/**
 * A person without a number has undefined here, which JSON would leave out, so it becomes an
 * explicit null.
 */
const ownPhone = ({ phoneNumber }: Person): OwnPhone => ({ phone: phoneNumber ?? null });

export function ownAccountRoutes({ people, codes, sessions }: TeammateWorld): RoutesFor<OwnAccountRoutes> {
  /** Whoever has the number can sign in with it. */
  const fresh = <Answer>(answer: (call: PersonsCall) => Answer) =>
    signedIn((call): Answer | Response =>
      sessions.isFresh(call.request.headers)
        ? answer(call)
        : refusal(403, 'Sign in again to change your number', 'RecentSignInRequired'),
    );

  return {
    'GET /teammate/account/phone': signedIn(({ person }) => ownPhone(person)),
    'POST /teammate/account/phone/start': fresh(async ({ person, json }) => {
      const { phone, country } = await json();
      // This comes before the number is read, because numberIn casts the country without checking
      // it. A missing one turns into the text "undefined" and is refused here.
      if (!PHONE_COUNTRIES.includes(String(country)))
        return refusal(400, 'Not in this country yet', 'CountryNotSupported');
      const number = numberIn(phone, country);
      if (!number) return refusal(400, 'This is no phone number', 'InvalidPhone');
      // Both sides are in international form, so 07400 123456 given with GB matches a kept
      // +447400123456. That a number belongs to somebody else isn't said here but in verify.
      if (number === person.phoneNumber) return refusal(409, 'This is your number already', 'SameNumber');
      codes.send('own-phone', number);
      return { success: true as const };
    }),
    'POST /teammate/account/phone/verify': fresh(async ({ person, json }) => {
      const { phone, country, code } = await json();
      // Start hands out no token: it is worked out again from the number, so phone and country
      // have to be sent once more with the code. The purpose has to be the same as in codes.send.
      const number = codes.check(
        'own-phone',
        codes.tokenFor('own-phone', numberIn(phone, country) ?? ''),
        code,
      );
      // The number comes back as a string only if the code was right; anything else is passed on
      // as the answer.
      if (typeof number !== 'string') return number;
      const owner = people.find('phoneNumber', number);
      // Compares objects, not ids. Nothing is awaited between the lookup and the change, so no
      // other request can take the number in between.
      if (owner && owner !== person)
        return refusal(409, 'This number belongs to another account', 'NumberInUse');
      people.change(person, { phoneNumber: number });
      return ownPhone(person);
    }),
    'DELETE /teammate/account/phone': fresh(({ person }) => {
      // Without an email, removing the number would leave the person no way to sign in.
      if (!person.email) return refusal(409, 'You sign in with this number', 'OnlyWayIn');
      people.change(person, { phoneNumber: undefined });
      return ownPhone(person);
    }),
  };
}

function numberIn(phone: unknown, country: unknown): string | null {
  const number = parsePhoneNumberFromString(String(phone), country as CountryCode);
  // Gives the international form, such as +447400123456, on which the comparisons and lookups
  // above rely. Text that can't be parsed and numbers that aren't valid both end as null.
  return number?.isValid() ? number.number : null;
}
