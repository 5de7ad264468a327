// Makes the text AI of this computer with all that it needs of the program. It is loaded only where there is a model.
import { routingManifest } from '#shared/device-ai/routing/manifest.ts';
import type { DesktopHost } from '../../platform/host.ts';
import { consoleLogger } from './console-logger.ts';
import { createDeviceApi, createLocalDeviceApi } from './device-api.ts';
import { DeviceService } from './device-service.ts';
import { enginePaths } from './engine/paths.ts';
import type { DeviceAiPlaces } from './install-device-ai.ts';
import { deviceAiService } from './registry.ts';
import { type RunningDeviceAi, runningDeviceAi } from './running-service.ts';
import { engineSeal } from './seal/windows-seal.ts';
import { configureDeviceAiState } from './status-holder.ts';

/**
 * Puts the parts together and hands runningDeviceAi a recipe for the service, not a finished one.
 * What is made out here, such as the log and both APIs, is shared by every service that `make`
 * builds.
 */
export function textAi(host: DesktopHost, places: DeviceAiPlaces): RunningDeviceAi {
  const { userData, resources, version, packaged } = host.app;
  const log = consoleLogger();
  // A function, because there may be no workspace yet, or another one later. The value must be
  // asked for at each use and not kept.
  const localContents = () => places.workspace()?.localContents() ?? null;
  const { binaryPath, promptsRoot, probePromptPath, sandboxProfile } = enginePaths({ packaged, resources });
  const api = createDeviceApi({
    fetch: (target, options) => fetch(target, options),
    // Asked anew whenever it is called, unlike the origin, which is read once while textAi runs.
    credential: () => places.service()?.credential() ?? null,
    apiOrigin: places.service()?.origin ?? '',
    client: `desktop/${version}`,
  });
  const localApi = createLocalDeviceApi(() => places.workspace()?.localApiInstance() ?? null, places.origin);

  return runningDeviceAi({
    log,
    onQuit: (hear) => host.onQuit(hear),
    make: (setting) =>
      new DeviceService({
        setting,
        binaryPath,
        promptsRoot,
        probePromptPath,
        sandboxProfilePath: sandboxProfile,
        seal: engineSeal({ packaged, binaryPath }),
        userDataPath: userData,
        logger: log,
        api,
        localApi,
        routing: routingManifest,
        registry: deviceAiService,
        authorName: () => places.workspace()?.getBoundAuthor() ?? null,
        // Without a workspace the left side is undefined, so no real owner matches.
        isLocalOwner: (owner) => localContents()?.id === owner,
        contextProvider: (pagePath, local) =>
          places.workspace()?.localApiInstance().contextProvider(pagePath, { local }) ?? null,
        // Each report puts in a new function that gives that one status, and
        // configureDeviceAiState then tells those who listen.
        reportStatus: (status) => configureDeviceAiState({ getStatus: () => status }),
        // Ties the engine's supervisor to the host's quitting before there is an engine that could
        // be left running.
        beforeEngineStart: (supervisor) => supervisor.bindAppQuit(host),
      }),
  });
}
