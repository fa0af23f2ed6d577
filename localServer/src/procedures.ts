import { accountProcedures } from './accountProcedures';
import { artifactProcedures } from './artifactProcedures';
import { chatProcedures } from './chatProcedures';
import { overviewProcedures } from './overviewProcedures';
import { routineProcedures } from './routineProcedures';
import { spaceProcedures } from './spaceProcedures';
import { threadProcedures } from './threadProcedures';

/** The procedures that this server knows; a call of any other is answered as by an older server. */
export const procedures = {
  ...accountProcedures,
  ...spaceProcedures,
  ...chatProcedures,
  ...threadProcedures,
  ...artifactProcedures,
  ...routineProcedures,
  ...overviewProcedures,
};
