/*
 * Runs in a forked process and answers the parent's database calls through birpc over the IPC
 * channel. The first argument is the data folder. The process lives only as long as that channel.
 */
import { createBirpc } from 'birpc';
import { Emitter } from '#core/emitter.ts';
import { Scope } from '#core/scope.ts';
import { SqliteDatabases } from '#host/databases.ts';
import { hostFunctions, type Page } from '#host/host_functions.ts';
import type { HostPlatform } from '#host/host_platform.ts';
import { connectionFormat, type HostFunctions, type PageFunctions } from '#platform/host_protocol.ts';

/** The host's databases alone, served to the parent process. */
const services = {
  database: new SqliteDatabases(process.argv[2]!),
  settings: { writtenByPages: new Emitter() },
  secrets: { writtenByPages: new Emitter() },
} as HostPlatform;
/**
 * `page` is handed over as a function because it has no value yet while `hostFunctions` runs.
 */
const page: Page = createBirpc<PageFunctions, HostFunctions, false>(
  hostFunctions(services, () => page, new Scope()),
  {
    proxify: false,
    timeout: -1,
    post: (message) => process.send!(message),
    on: (listener) => process.on('message', listener),
    ...connectionFormat,
  },
);
process.on('disconnect', () => process.exit());
