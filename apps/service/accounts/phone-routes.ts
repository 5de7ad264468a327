// Signing in by phone: a code is sent to a number, and the number is the account's.
import { type CountryCode, parsePhoneNumberFromString } from 'libphonenumber-js/min';
import type { PhoneRoutes } from '#shared/service/sign-in.ts';
import { everybody, type Routes, type RoutesFor, type World } from '../serving/area.ts';
import { refusal } from '../serving/refusal.ts';
import { countInvited, invitationRefusal } from './invitations.ts';
import { adoptGuest, welcome } from './own-workspace.ts';
import { outOfService } from './suspended.ts';

/** Whose numbers get a code. */
export const PHONE_COUNTRIES = [
  ...['AT', 'AU', 'BE', 'BR', 'CA', 'CH', 'DE', 'DK', 'ES', 'FI', 'FR', 'GB', 'IE', 'IN', 'IT'],
  ...['JP', 'MX', 'NL', 'NO', 'NZ', 'PL', 'PT', 'SE', 'US'],
];

/**
 * Start sends a code to a number, and verify trades it for a session: that of the account with
 * this number, or of a new one made from the guest who asks or from a fresh guest.
 */
export function phoneRoutes(world: World): RoutesFor<PhoneRoutes> & Routes {
  const { people, sessions, codes } = world;
  return {
    'GET /auth/phone/config': everybody(() => ({
      enabled: true,
      countries: PHONE_COUNTRIES,
      defaultCountry: 'GB',
    })),
    'POST /auth/phone/start': everybody(async ({ json }) => {
      const { phone, country } = await json();
      if (!PHONE_COUNTRIES.includes(String(country)))
        return refusal(400, 'Not in this country yet', 'CountryNotSupported');
      const number = parsePhoneNumberFromString(String(phone), country as CountryCode);
      if (!number?.isValid()) return refusal(400, 'This is no phone number', 'InvalidPhone');
      // Sent and kept under the international form: 07700 900102 with GB becomes +447700900102.
      // The token is not answered, so verify has to find the code by this same text, which the
      // caller gets back.
      codes.send('phone', number.number);
      return { phone: number.number };
    }),
    'POST /auth/phone/verify': everybody(async ({ json, request, person: asker }) => {
      const { phone, code } = await json();
      // With no code waiting for this number, `check` refuses. A right code is used up here, so
      // whoever is refused further down needs a new one.
      const sentTo = codes.check('phone', codes.tokenFor('phone', String(phone)), code);
      if (typeof sentTo !== 'string') return sentTo;
      const guest = asker?.isGuest ? asker : null;
      const known = people.find('phoneNumber', sentTo);
      if (known) {
        const refused = outOfService(known);
        if (refused) return refused;
        const adopted = await adoptGuest(world, guest, known);
        return sessions.signIn(known, { firstSignIn: false, adopted });
      }
      const refused = invitationRefusal(world, { person: asker, request });
      if (refused) return refused;
      const person = guest ?? people.addGuest();
      // A guest keeps their id, and `change` notes `signedUpAt` because `isGuest` turns from true
      // to false. A fresh guest goes the same way.
      people.change(person, { phoneNumber: sentTo, displayName: 'New here', isGuest: false });
      await welcome(world, person);
      await countInvited(world, request, person);
      return sessions.signIn(person, { firstSignIn: true });
    }),
  };
}
