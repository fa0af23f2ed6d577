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

// What else changes in the form of a user's own server when one thing is changed.

type Edit = Partial<ModelConnectionForm>;

/** Another server has other headers and models; the saved server gets back its own. */
export function addressEdit(
  form: ModelConnectionForm,
  connection: ModelCredential | undefined,
  baseUrl: string,
): Edit {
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

export const protocolEdit = (form: ModelConnectionForm, apiProtocol: ModelApiProtocol): Edit => ({
  apiProtocol,
  thinkingLevel: clampCatalogThinkingLevel(
    form.thinkingLevel,
    form.reasoning ? compatibleThinkingLevels(apiProtocol) : [],
  ),
});

export const reasoningEdit = (reasoning: boolean): Edit =>
  reasoning ? { reasoning } : { reasoning, thinkingLevel: null };
