// The bar beside the phone: its switches, the button that opens it, and what the app has asked of it lately.
import { element } from './screen/system-sheet.ts';
import { type PhoneSwitches, readSwitches, SWITCHES_KEY, setSwitches } from './switches.ts';

/**
 * Both levels are checked by the compiler: a new switch, or a new value of one, fails to compile
 * until it has its label here. The inner keys become the option values and are stored as they
 * stand, so only the texts may be reworded freely. The order here is the order on the bar.
 */
const SWITCHES: {
  [Name in keyof PhoneSwitches]: [label: string, choices: Record<PhoneSwitches[Name], string>];
} = {
  platform: ['Phone', { ios: 'iPhone', android: 'Android' }],
  program: ['Its program', { new: 'New', old: 'Old: no filters' }],
  photos: [
    'Photos',
    { notDetermined: 'Not asked yet', authorized: 'All', limited: 'Only some', denied: 'Refused' },
  ],
  contacts: ['Contacts', { notDetermined: 'Not asked yet', authorized: 'Allowed', denied: 'Refused' }],
  pushes: [
    'Notifications',
    { default: 'Not asked yet', granted: 'Allowed', provisional: 'Quietly', denied: 'Refused' },
  ],
  biometrics: ['Fingerprint', { asks: 'Asks', refuses: 'Doesn’t know the finger', missing: 'None' }],
};
const CALLS_SHOWN = 30;

const place = (id: string) => document.getElementById(id)!;
let phone: Window | null = null;

function draw(): void {
  const now = readSwitches();
  const rows = Object.entries(SWITCHES).map(([name, [label, choices]]) => {
    const options = Object.entries(choices).map(([value, text]) =>
      element('option', { value, textContent: text }),
    );
    const select = element('select', { name });
    select.append(...options);
    // Set after the options are appended, because a select ignores a value for which it has no
    // option yet.
    select.value = now[name as keyof PhoneSwitches];
    select.onchange = () => setSwitches({ [name]: select.value });
    const row = element('label', { textContent: label });
    row.append(select);
    return row;
  });
  // Replaces the old rows, so `draw` can run again without doubling them.
  place('switches').replaceChildren(...rows);
}

function showCalls(): void {
  // Before the first opening, after the window is closed and while its page has not yet set
  // `scriptedPhone`, the list is empty.
  const calls = phone?.closed === false ? (phone.scriptedPhone?.calls ?? []) : [];
  const lines = calls.slice(-CALLS_SHOWN).map(([name, args]) => `${name} ${brief(args)}`);
  place('calls').textContent = lines.reverse().join('\n');
}

function brief(args: unknown): string {
  // The replacer sees the whole value first and then what is inside. A plain object reads as
  // "[object Object]" and is walked into, while a string of over 80 characters becomes "…".
  return args ? JSON.stringify(args, (_, value) => (String(value).length > 80 ? '…' : value)) : '';
}

draw();
// The browser sends this event only to other documents of the same origin, so it brings in changes
// made outside this bar.
addEventListener('storage', ({ key }) => key === SWITCHES_KEY && draw());
place('open').onclick = () => {
  // The fixed window name makes a second press reuse the open phone.
  phone = window.open('/teammate', 'scripted-phone', 'popup,width=390,height=844');
};
setInterval(showCalls, 500);
