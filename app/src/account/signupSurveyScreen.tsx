/*
 * Asks a new user a few questions and sends the answers when "Continue" is pressed. All answers
 * sit in one state object that each field updates in part. Sending is best effort: the sheet
 * closes at once and a failed request is ignored, so the survey cannot hold anybody up.
 */
import {
  SIGNUP_SURVEY_TEAM_SIZE_CHOICES,
  type SurveyAnswers,
  signupSurveyAnswers,
} from '@wemblix/client/account';
import {
  type SignupSurveyTeamSize,
  type SignupSurveyUse,
  signupSurveyAsksTeamSize,
} from '@wemblix/schema/account';
import { router } from 'expo-router';
import { useRef, useState } from 'react';

import { useI18n } from '../appearance/language';
import { rpc } from '../server/procedureCall';
import { SettingsPage } from '../settings/settingsPage';
import { closeSettingsSheet } from '../settings/settingsSheet';
import { NativeActionButton } from '../ui/actionButton';
import { useBackPress } from '../ui/backPress';
import { FormField } from '../ui/formField';
import { ChoiceRow } from '../ui/menuRows';
import { SettingsGroup } from '../ui/settingsRows';

export function SignupSurvey() {
  const { t } = useI18n();
  // `use` and `teamSize` are absent until chosen, while the text fields start as empty strings
  // because their inputs are controlled.
  const [answers, setAnswers] = useState<SurveyAnswers>({ source: '', reason: '' });
  // Merges into the latest state rather than the rendered one, so two quick changes to different
  // fields do not overwrite each other.
  const answer = (given: Partial<SurveyAnswers>) =>
    setAnswers((current) => ({ ...current, ...given }));

  // A ref rather than state: it changes at once, so a second tap before the next render cannot
  // send the survey twice.
  const isFinished = useRef(false);
  const finish = () => {
    if (isFinished.current) return;
    isFinished.current = true;
    // Don't wait for the response.
    rpc('onboarding/signupSurvey', signupSurveyAnswers(answers)).catch(() => {});
    closeSettingsSheet();
  };

  // Returning false leaves the press to the default navigation; returning true marks it as
  // handled.
  useBackPress(() => {
    // After a sign-up, no other screen is open: the app would close.
    if (router.canGoBack()) return false;
    // Closes without calling `finish`, so going back sends no answers.
    closeSettingsSheet();
    return true;
  });

  // Built during render because the labels depend on the current language. The keys are the values
  // that get stored in `answers.use`.
  const uses: { key: SignupSurveyUse; label: string }[] = [
    { key: 'personal', label: t('Personal') },
    { key: 'work', label: t('Work') },
    { key: 'both', label: t('Both') },
  ];
  return (
    <SettingsPage>
      <SettingsGroup>
        <ChoiceRow
          label={t('How will you use Wemblix?')}
          choices={uses}
          value={answers.use}
          onChange={(use) => answer({ use })}
        />
        {signupSurveyAsksTeamSize(answers.use) && (
          <ChoiceRow<SignupSurveyTeamSize>
            label={t('How big is your team?')}
            choices={SIGNUP_SURVEY_TEAM_SIZE_CHOICES}
            value={answers.teamSize}
            onChange={(teamSize) => answer({ teamSize })}
          />
        )}
      </SettingsGroup>
      <FormField
        title={t('How did you hear about us?')}
        maxLength={500}
        value={answers.source}
        onChangeText={(source) => answer({ source })}
      />
      <FormField
        title={t('What do you most want Wemblix to help with?')}
        placeholder={t('Optional')}
        multiline
        numberOfLines={4}
        textAlignVertical="top"
        maxLength={2000}
        value={answers.reason}
        onChangeText={(reason) => answer({ reason })}
      />
      <NativeActionButton label={t('Continue')} onPress={finish} />
    </SettingsPage>
  );
}
