// The server's built-in tools by the approval that they need.

const toolNames = (list: string): ReadonlySet<string> => new Set(list.trim().split(/\s+/));

/** Need no approval. */
export const FREE_TOOLS = toolNames(`
  computer_observe computer_act browser_navigate browser_snapshot browser_act list_files
  read_file read_history search_history write_file shell open_path launch_app remember
  request_takeover request_secret request_login_recovery generate_secret run_subagent
  spawn_bot schedule_create schedule_list schedule_update schedule_cancel list_fleet
  organize_bot pause_bot resume_bot request_purchase report_platform_issue
  check_platform_support
`);

/** Need approval for each single call. */
export const EXPLICIT_APPROVAL_TOOLS = toolNames(`
  respond_agent_connection create_space set_child_instructions set_child_bot_model
`);

/** Always need approval. */
export const APPROVAL_TOOLS = toolNames(`
  generate_image generate_video archive_bot secret_request forget_secret forget_memory
  cloud_agent_launch cloud_agent_reply cloud_agent_cancel user_computer_shell user_browser_tab
  user_computer_observe user_computer_act create_group update_group create_child_routine
  feedback
`);

/** Need no approval in runs started by a webhook. */
export const UNATTENDED_TOOLS = toolNames(`
  browser_snapshot cloud_agent_status computer_observe list_files list_fleet
  list_pending_questions resolve_pending_question list_secrets purchase_status read_file
  recall_memory report_platform_issue check_platform_support request_takeover run_subagent
  task_catalog schedule_list scratchpad_list skill_read web_fetch web_search
`);

/** Tools whose results contain no untrusted content. */
export const CLEAN_RESULT_TOOLS = toolNames(`
  ask_user connect_app attach_file end_call feedback generate_secret generate_speech
  list_fleet list_pending_questions resolve_pending_question list_secrets message_user
  objective_create objective_report present_email queue_question read_history recall_memory
  remember render_plot report_platform_issue check_platform_support request_secret save_memory
  request_login_recovery save_page save_shared_memory schedule_cancel schedule_create
  schedule_list schedule_update scratchpad_add scratchpad_complete scratchpad_list
  scratchpad_remove scratchpad_update search_history skill_copy_file skill_read task_catalog
  update_preferences video_timeline_list video_timeline_open video_timeline_save write_file
`);
