/*
 * Works out which other fields of the form must change together with one field. The functions
 * return just the changed fields and leave the form as it is. A new address also runs the model
 * edit, since the thinking level depends on the model.
 */
import {
  type ModelApiProtocol,
  type ModelCredential,
  savedCompatibleEndpointMatches,
} from '@wemblix/schema/models';
import { savedCompatibleModelIds } from './compatibleModels';
import {
  allowedCompatibleLevels,
  formThinkingLevel,
  type ModelConnectionForm,
} from './connectionForm';
import { clampCatalogThinkingLevel, compatibleThinkingLevels } from './thinkingLevels';

// Dependent changes in the form of a custom model server.

type Edit = Partial<ModelConnectionForm>;

/** Changing the address resets headers and models, or restores them for the saved address. */
export function addressEdit(
  form: ModelConnectionForm,
  connection: ModelCredential | undefined,
  baseUrl: string,
): Edit {
  // At another address the saved model is dropped, so the model field becomes empty.
  const isSaved = savedCompatibleEndpointMatches(baseUrl, connection?.baseUrl);
  return {
    baseUrl,
    headerRows: null,
    enabledModelIds: savedCompatibleModelIds(connection, baseUrl),
    ...modelEdit(form, connection, (isSaved && connection?.modelId) || ''),
  };
}

export const modelEdit = (
  form: ModelConnectionForm,
  connection: ModelCredential | undefined,
  modelId: string,
): Edit => ({
  modelId,
  thinkingLevel: formThinkingLevel(connection, modelId, allowedCompatibleLevels(form)),
});

/**
 * Protocols can allow different levels, so the current one is fitted to the new protocol.
 */
export const protocolEdit = (form: ModelConnectionForm, apiProtocol: ModelApiProtocol): Edit => ({
  apiProtocol,
  thinkingLevel: clampCatalogThinkingLevel(
    form.thinkingLevel,
    form.reasoning ? compatibleThinkingLevels(apiProtocol) : [],
  ),
});

/**
 * Switching on leaves the level out of the edit, so its present value isn't overwritten.
 */
export const reasoningEdit = (reasoning: boolean): Edit =>
  reasoning ? { reasoning } : { reasoning, thinkingLevel: null };
