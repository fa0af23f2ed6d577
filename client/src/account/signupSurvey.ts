import {
  SIGNUP_SURVEY_TEAM_SIZES,
  type SignupSurvey,
  type SignupSurveyTeamSize,
  type SignupSurveyUse,
  signupSurveyAsksTeamSize,
  signupSurveyTeamSizeLabel,
} from '@wemblix/schema/account';

export const SIGNUP_SURVEY_TEAM_SIZE_CHOICES = SIGNUP_SURVEY_TEAM_SIZES.map((key) => ({
  key,
  label: signupSurveyTeamSizeLabel(key),
}));

export interface SurveyAnswers {
  use?: SignupSurveyUse;
  teamSize?: SignupSurveyTeamSize;
  source: string;
  reason: string;
}

/** What is sent of the answers: only those that were given, to questions that are still asked. */
export function signupSurveyAnswers({ use, teamSize, ...texts }: SurveyAnswers): SignupSurvey {
  const reason = texts.reason.trim();
  const source = texts.source.trim();
  return {
    ...(reason && { reason }),
    ...(use && { use }),
    ...(teamSize && signupSurveyAsksTeamSize(use) && { teamSize }),
    ...(source && { source }),
  };
}
