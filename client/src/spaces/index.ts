export { mayHaveArrived as mayHaveCreatedSpace } from '../server';
export {
  type Organization,
  organizationLandingSpaceId,
  organizationOfSpace,
} from './landingSpace';
export {
  addNewSpaceMember,
  chooseStartingPoint,
  editNewSpaceMember,
  isStart,
  type NewSpaceDraft,
  type NewSpaceMember,
  newSpaceDraft,
  removeNewSpaceMember,
  type SpaceTemplate,
  type StartingPoint,
  setSkillTaken,
  skillsTakenBy,
  suggestedLeaderName,
  TEAM_LEADER_KEY,
  type TeamSkill,
  teamFromPreset,
  teamFromTemplate,
  teamSkillsOf,
} from './newSpaceDraft';
export {
  createNewSpaceOnce,
  createSpaceRequest,
  type NewSpaceAttempts,
  type NewSpaceRequest,
  newSpaceAttempts,
  newSpaceRequest,
} from './newSpaceRequest';
export {
  createNewSpaceStepGuard,
  isNewSpaceStepComplete,
  NEW_SPACE_STEP_SETTLE_MS,
  type NewSpaceStep,
  newSpaceSteps,
} from './newSpaceSteps';
export { ACCOUNT_SETTINGS, type SettingsTarget, settingsTarget } from './settingsTarget';
