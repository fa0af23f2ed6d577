import { accountProcedures } from './accountProcedures';
import { approvalProcedures } from './approvalProcedures';
import { artifactProcedures } from './artifactProcedures';
import { botContextProcedures } from './botContextProcedures';
import { chatProcedures } from './chatProcedures';
import { computerProcedures } from './computerProcedures';
import { connectionProcedures } from './connectionProcedures';
import { creativeProcedures } from './creativeProcedures';
import { messagingProcedures } from './messagingProcedures';
import { modelProcedures } from './modelProcedures';
import { operatorProcedures } from './operatorProcedures';
import { organizationProcedures } from './organizationProcedures';
import { overviewProcedures } from './overviewProcedures';
import { pageProcedures } from './pageProcedures';
import { pluginProcedures } from './pluginProcedures';
import { routineProcedures } from './routineProcedures';
import { searchProcedures } from './searchProcedures';
import { skillProcedures } from './skillProcedures';
import { spaceProcedures } from './spaceProcedures';
import { threadProcedures } from './threadProcedures';
import { vaultProcedures } from './vaultProcedures';
import { voiceProcedures } from './voiceProcedures';

/**
 * The procedures that this server implements. Others return "not found", like those of an older
 * server.
 */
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
  ...creativeProcedures,
  ...searchProcedures,
  ...vaultProcedures,
  ...approvalProcedures,
  ...modelProcedures,
  ...connectionProcedures,
  ...messagingProcedures,
  ...pluginProcedures,
  ...skillProcedures,
  ...botContextProcedures,
  ...computerProcedures,
  ...voiceProcedures,
};
