import { accountProcedures } from './accountProcedures';
import { approvalProcedures } from './approvalProcedures';
import { artifactProcedures } from './artifactProcedures';
import { chatProcedures } from './chatProcedures';
import { connectionProcedures } from './connectionProcedures';
import { modelProcedures } from './modelProcedures';
import { operatorProcedures } from './operatorProcedures';
import { organizationProcedures } from './organizationProcedures';
import { overviewProcedures } from './overviewProcedures';
import { pageProcedures } from './pageProcedures';
import { routineProcedures } from './routineProcedures';
import { searchProcedures } from './searchProcedures';
import { spaceProcedures } from './spaceProcedures';
import { threadProcedures } from './threadProcedures';
import { vaultProcedures } from './vaultProcedures';

/** The procedures that this server knows; a call of any other is answered as by an older server. */
export const procedures = {
  ...accountProcedures,
  ...spaceProcedures,
  ...organizationProcedures,
  ...operatorProcedures,
  ...chatProcedures,
  ...threadProcedures,
  ...artifactProcedures,
  ...pageProcedures,
  ...routineProcedures,
  ...overviewProcedures,
  ...searchProcedures,
  ...vaultProcedures,
  ...approvalProcedures,
  ...modelProcedures,
  ...connectionProcedures,
};
