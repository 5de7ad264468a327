// Keeps the text engine off the network on Windows, by two rules of the system's firewall.
import { win32 } from 'node:path';
import { literal, type PowershellRunner, powershellRunner } from './powershell.ts';

/** What the firewall says. A list with one entry may come as that entry alone. */
export interface DeviceSealReading {
  service: string;
  profiles: { enabled: string }[];
  rules: SealRule[];
}

/**
 * All values are texts, because CHECK_SCRIPT puts each into a PowerShell string: a rule that is on
 * says 'True', not true.
 */
interface SealRule {
  direction: string;
  action: string;
  enabled: string;
  program: string;
  remote: string;
  profile: string;
}

export type SealVerdict = { ok: true } | { ok: false; reason: 'unreadable' | 'firewall-off' | 'missing' };

export interface WindowsSeal {
  read(): Promise<SealVerdict>;
  check(): Promise<boolean>;
  /** Windows asks the person for an administrator's rights. */
  setUp(): Promise<boolean>;
}

/**
 * Both scripts find the rules by this group. With another name, rules already set up would no
 * longer be seen by the check, nor replaced by the setup.
 */
export const SEAL_GROUP = 'Lumivex Private Mode';
/**
 * Used for creating the rules and for judging them, so the spelling must be the one that
 * PowerShell prints for a rule's direction.
 */
const DIRECTIONS = ['Outbound', 'Inbound'] as const;
const PRODUCT = 'Lumivex';

/** Nothing where the system isn't Windows, nor in a development run that doesn't ask for it. */
export function engineSeal(
  { packaged, binaryPath }: { packaged: boolean; binaryPath: string },
  env: NodeJS.ProcessEnv = process.env,
  platform: string = process.platform,
): WindowsSeal | undefined {
  // A packaged program on Windows has the seal whatever the variable says; a development run needs
  // exactly '1'.
  if (platform !== 'win32' || (!packaged && env.LX_DEVICE_SEAL !== '1')) return undefined;
  const log: SealLog = (event, fields) => console.info(`[ai-device] ${event} ${JSON.stringify(fields)}`);
  return windowsSeal({ product: PRODUCT, program: binaryPath, log });
}

type SealLog = (event: string, fields: Record<string, string | number>) => void;

export function windowsSeal(options: {
  product: string;
  program: string;
  log: SealLog;
  runner?: PowershellRunner;
}): WindowsSeal {
  const { product, program, log, runner = powershellRunner() } = options;
  const read = async (): Promise<SealVerdict> => {
    const { code, stdout } = await runner.run(CHECK_SCRIPT);
    // A script that failed, ran out of time or never started says nothing about the rules, so the
    // verdict is 'unreadable' rather than 'missing'.
    if (code !== 0) {
      log('seal-read-failed', { code });
      return { ok: false, reason: 'unreadable' };
    }
    let reading: unknown;
    try {
      reading = withLists(JSON.parse(stdout));
    } catch {
      log('seal-read-unparsed', {});
      return { ok: false, reason: 'unreadable' };
    }
    const verdict = evaluateSeal(reading, program);
    // Object() turns a reading of null into an empty object, which can be taken apart without
    // throwing.
    const { rules } = Object(reading) as { rules?: unknown };
    log('seal-read', {
      ok: verdict.ok ? 1 : 0,
      reason: verdict.ok ? 'none' : verdict.reason,
      rules: Array.isArray(rules) ? rules.length : 0,
    });
    return verdict;
  };
  return {
    read,
    check: async () => (await read()).ok,
    async setUp() {
      // True means that the elevated script ended with code 0; a refusal gives false. The rules
      // aren't read again here, that is what check does.
      const ok = await runner.runElevated(setupScript(product, program));
      log('seal-setup-ran', { ok: ok ? 1 : 0 });
      return ok;
    },
  };
}

/**
 * Goes from the general to the particular: a reading without both lists is unreadable, then the
 * firewall itself has to be on, and only then are the rules looked at.
 */
export function evaluateSeal(reading: unknown, program: string): SealVerdict {
  const { service, profiles, rules } = Object(reading) as Partial<DeviceSealReading>;
  if (!Array.isArray(profiles) || !Array.isArray(rules)) return { ok: false, reason: 'unreadable' };
  // every() is true for an empty list, so having no profiles has to be ruled out separately.
  const isOn = profiles.length > 0 && profiles.every((profile) => profile?.enabled === 'True');
  if (service !== 'Running' || !isOn) return { ok: false, reason: 'firewall-off' };
  const blocks = { action: 'Block', enabled: 'True', remote: 'Any', profile: 'Any' } as const;
  // A single rule has to meet all conditions; two that each meet half don't add up. An empty entry
  // fails at the direction, before its other fields are read.
  const isBlocked = (direction: string) =>
    rules.some(
      (rule) =>
        rule?.direction === direction &&
        Object.entries(blocks).every(([name, value]) => rule[name as keyof typeof blocks] === value) &&
        samePath(rule.program) === samePath(program),
    );
  return DIRECTIONS.every(isBlocked) ? { ok: true } : { ok: false, reason: 'missing' };
}

/** To be run with an administrator's rights. */
export function setupScript(product: string, program: string): string {
  // Same order as DIRECTIONS, since the rules below pick their name by index: $names[0] is
  // 'Lumivex AI engine (outbound)'.
  const names = DIRECTIONS.map((direction) => literal(`${product} AI engine (${direction.toLowerCase()})`));
  const description = literal(`Keeps ${product}'s on-device AI off the network (Private Mode).`);
  const group = literal(SEAL_GROUP);
  const rules = DIRECTIONS.map(
    (direction, index) =>
      `New-NetFirewallRule -DisplayName $names[${index}] -Group ${group} -Description ${description} -Direction ${direction} -Action Block -Program $program -Profile Any -RemoteAddress Any -Enabled True | Out-Null`,
  );
  // Earlier rules of the same group and names are removed before new ones are made, so running it
  // again doesn't pile up copies. Finding none is no error, as on the first run, while any other
  // error stops the script.
  return `$ErrorActionPreference = 'Stop'
$ProgressPreference = 'SilentlyContinue'
$program = ${literal(program)}
$names = @(${names.join(', ')})
Get-NetFirewallRule -Group ${group} -ErrorAction SilentlyContinue | Where-Object { $names -contains $_.DisplayName } | Remove-NetFirewallRule
${rules.join('\n')}`;
}

/**
 * Having no rules in the group gives an empty list instead of a failure, so the verdict is
 * 'missing'. The output is set to UTF-8 because that is how Node decodes it, and a path may hold
 * more than ASCII.
 */
const CHECK_SCRIPT = `$ErrorActionPreference = 'Stop'
$ProgressPreference = 'SilentlyContinue'
[Console]::OutputEncoding = [System.Text.Encoding]::UTF8
$profiles = @(Get-NetFirewallProfile -PolicyStore ActiveStore | ForEach-Object { @{ enabled = "$($_.Enabled)" } })
$rules = @(Get-NetFirewallRule -Group ${literal(SEAL_GROUP)} -ErrorAction SilentlyContinue | ForEach-Object {
  @{
    direction = "$($_.Direction)"
    action = "$($_.Action)"
    enabled = "$($_.Enabled)"
    profile = "$($_.Profile)"
    program = "$(($_ | Get-NetFirewallApplicationFilter).Program)"
    remote = "$(($_ | Get-NetFirewallAddressFilter).RemoteAddress)"
  }
})
@{ service = "$((Get-Service -Name mpssvc).Status)"; profiles = $profiles; rules = $rules } | ConvertTo-Json -Depth 4 -Compress`;

/**
 * Wraps a lone object in a list. Other values stay as they are, so a missing list still ends as
 * 'unreadable'.
 */
function withLists(reading: unknown): unknown {
  if (!reading || typeof reading !== 'object') return reading;
  const listed = (value: unknown) =>
    value && typeof value === 'object' && !Array.isArray(value) ? [value] : value;
  const { profiles, rules } = reading as Record<string, unknown>;
  return { ...reading, profiles: listed(profiles), rules: listed(rules) };
}

/**
 * Gives the form in which paths are compared: 'C:/X.EXE' and 'c:\x.exe' both become 'c:\x.exe'. A
 * missing path becomes '.', which matches no full path.
 */
function samePath(path: unknown): string {
  return win32.normalize(String(path ?? '')).toLowerCase();
}
