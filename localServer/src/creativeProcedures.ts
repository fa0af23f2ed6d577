/*
 * Answers with a fixed list of local workflows and a preview address taken from the request's host
 * header.
 */
import { signedIn } from './context';

const { creativeWorkflows } = signedIn;

export const creativeProcedures = {
  creativeWorkflows: {
    list: creativeWorkflows.list.handler(({ context: { headers } }) => ({
      previewOrigin: `http://${headers.host}`,
      workflows: [],
      localWorkflows: ['generate-image', 'edit-image', 'generate-video'],
    })),
  },
};
