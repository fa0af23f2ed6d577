/*
 * Supplies the team size choices of the signup survey and turns the raw answers into the object to
 * submit, leaving out keys without an answer.
 */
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

/** Omits empty answers, and answers to questions that are no longer shown. */
export function signupSurveyAnswers({ use, teamSize, ...texts }: SurveyAnswers): SignupSurvey {
  // Trimming comes first, so a text of mere blanks turns into an empty string, whose spread adds
  // no key.
  const reason = texts.reason.trim();
  const source = texts.source.trim();
  return {
    ...(reason && { reason }),
    ...(use && { use }),
    ...(teamSize && signupSurveyAsksTeamSize(use) && { teamSize }),
    ...(source && { source }),
  };
}
