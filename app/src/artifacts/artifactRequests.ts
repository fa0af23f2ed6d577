import { settleDeletion } from '@wemblix/client/server';
import type { ProcedureInput } from '@wemblix/schema/contract';

import { type RpcOptions, rpc } from '../server/procedureCall';

/** The response contains the entire file. */
export const ARTIFACT_DOWNLOAD_TIMEOUT_MS = 120_000;

export const listSpaceArtifacts = (
  input: ProcedureInput<'artifacts/listSpace'>,
  options?: RpcOptions,
) => rpc('artifacts/listSpace', input, options);

/** Returns the latest version first. `familyId` is the ID of any version. */
export const listArtifactVersions = (familyId: string, options?: RpcOptions) =>
  rpc('artifacts/listVersions', { familyId }, options);

export const getArtifactById = (artifactId: string, options?: RpcOptions) =>
  rpc('artifacts/getById', { artifactId }, { timeoutMs: ARTIFACT_DOWNLOAD_TIMEOUT_MS, ...options });

/** Deletes all versions. */
export const removeArtifact = (artifactId: string, options?: RpcOptions) =>
  settleDeletion(() => rpc('artifacts/remove', { artifactId }, options));
