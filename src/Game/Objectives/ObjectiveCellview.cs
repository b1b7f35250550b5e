using System.Numerics;
using Morvane.Rules;
using static Morvane.Rules.E_ObjectiveType;

namespace Morvane.Game;

/// <summary>
/// Cell with an objective, its progress and its reward. When the player claims the reward of a completed objective, the cell collapses.
/// </summary>
/// <param name="onClaimed">
/// Called to credit the reward when the player claims it. The arguments are the objective, the icon of the reward, and the list to which the objective
/// belongs.
/// </param>
public sealed class ObjectiveCellview(Action<ObjectiveData, UIRect, E_ObjectiveTemporality> onClaimed) : Behaviour
{
    public static readonly Vector2 Size = new(1162, 232);

    /// <summary>Pictures for the types of objectives that have no picture with the same name.</summary>
    private static readonly Dictionary<E_ObjectiveType, Picture> _icons = new()
    {
        [get_zen] = Picture.zen_event, [complete_zen_event] = Picture.zen_event, [help_club_members] = Picture.help_clubmate,
        [complete_daily_challenges] = Picture.daily_challenge, [claim_daily_gift] = Picture.claim_gift, [change_your_username] = Picture.choose_name,
        [join_a_club] = Picture.join_club, [match_golden_tiles] = Picture.golden_tiles, [play_golden_tile_tournament] = Picture.join_tournament,
        [rank_1st_golden_tile_tournament] = Picture.win_tournament, [change_full_month_daily_challenges] = Picture.full_month,
        [secure_your_account] = Picture.sign_in,
    };

    /// <summary>Width of the title and the description. Completed objectives have less space, because they also have a button.</summary>
    private const float TextWidth = 664, CompletedTextWidth = 564;

    private static readonly E_ObjectiveType[] _typesWithDescription =
        [get_zen, join_a_club, lets_chat, view_a_profile, complete_country, play_golden_tile_tournament, change_your_tileset, secure_your_account];

    private static readonly E_ObjectiveType[] _typesWithPluralTitle = [use_magic_wand, use_shuffle, use_undo, complete_zen_event_time];

    private ObjectiveData _objective = null!;
    private E_ObjectiveTemporality _temporality;

    private CanvasGroup _canvasGroup = null!;
    private UIRect _content = null!;
    private Image _card = null!;
    private Image _icon = null!;
    private Label _title = null!, _description = null!;

    private UIRect _progressRect = null!;
    private ProgressBar _progressBar = null!;
    private Label _progressLabel = null!;

    /// <summary>Right part of the cell while the objective isn't completed.</summary>
    private UIRect _unfinishedView = null!;
    private (Image Icon, Label Amount) _unfinishedReward;

    /// <summary>Right part of the cell when the objective is completed, with a button to claim the reward.</summary>
    private UIRect _completedView = null!;
    private (Image Icon, Label Amount) _completedReward;
    private Button _claimButton = null!;
    private Particles _sparks = null!;

    protected override void OnCreated()
    {
        _canvasGroup = Rect.Sized(Size.X, Size.Y).Add<CanvasGroup>();
        _content = Rect.AddRect("Face").Sized(Size.X, Size.Y).Centred();
        _card = _content.AddPicture(Picture.card_white).Fill();
        _icon = _content.AddPicture(Picture.complete_levels).Centred(112, 112, 158, 158);
        _icon.KeepsAspectRatio = true;
        AddTexts();
        AddUnfinishedView();
        AddCompletedView();
    }

    private void AddTexts()
    {
        var column = _content.AddColumn(spacing: 10, align: Align.Left).At(216, 8, TextWidth, 212);
        _title = AddTextLabel(column, Theme.Ink);
        _description = AddTextLabel(column, Theme.SoftInk);
        _progressRect = column.Rect.AddRect("Bar").Sized(566, 56);
        _progressBar = _progressRect.AddProgressBar(Picture.filling_jade).Fill();
        _progressLabel = _progressRect.AddLabel("").StyleForColor(Theme.Violet, 40).Fill(new Edges(16, 0, 16, 4));
    }

    private static Label AddTextLabel(Column column, Color color)
    {
        var label = column.AddLabel("", Theme.StyleText);
        label.Color = color;
        label.Align = Align.Left;
        return label;
    }

    private void AddUnfinishedView()
    {
        _unfinishedView = _content.AddRect("Open").Fill();
        _unfinishedView.AddBox(Color.FromHex("#E6CFA6"), 1.5f).At(908, 36, 3, 154);
        _unfinishedReward = AddReward(_unfinishedView);
        _unfinishedReward.Icon.Centred(1034, 84, 96, 96);
        _unfinishedReward.Amount.Centred(1034, 174, 230, 60);
    }

    private void AddCompletedView()
    {
        _completedView = _content.AddRect("Reached").Fill();
        var row = _completedView.AddRow(spacing: 16).Centred(966, 52, 340, 80);
        _completedReward = AddReward(row);
        _completedReward.Icon.Sized(76, 76);
        _claimButton = _completedView.AddButton(Theme.Gold, Text("claim_upper"), ClaimRewardButtonClicked, fontSize: 56)
            .Centred(966, 152, 336, 116).ExtendTapArea(_completedView);
        _sparks = _claimButton.AddEffect(Emissions.SparkExplosion);
    }

    private static (Image Icon, Label Amount) AddReward(IRect parent)
    {
        var icon = parent.AddPicture(Picture.coin);
        icon.KeepsAspectRatio = true;
        var amount = parent.AddLabel("", Theme.StyleText);
        amount.FontSize = 50;
        amount.Weight = FontWeight.Black;
        return (icon, amount);
    }

    protected override void OnDisabled() => App.Tweens.Kill(this);

    public void SetCellView(ObjectiveData objective, E_ObjectiveTemporality temporality)
    {
        App.Tweens.Kill(this);
        _objective = objective;
        _temporality = temporality;
        _completedView.Active = objective.completed;
        _unfinishedView.Active = !objective.completed;
        _card.Show(objective.completed ? Picture.card_mint : Picture.card_white);
        _icon.Show(GetIcon(objective.objectiveType));
        LocalizeObjective();
        SetProgressBar();
        ShowReward(_unfinishedReward.Icon, _unfinishedReward.Amount);
        ShowReward(_completedReward.Icon, _completedReward.Amount);
        AnimateCell();
    }

    internal static Picture GetIcon(E_ObjectiveType type) => _icons.GetValueOrDefault(type) ?? Picture.Find($"{type}") ?? Picture.complete_levels;

    private void LocalizeObjective()
    {
        ShowTitle();
        ShowDescription();
    }

    private void ShowTitle()
    {
        var width = _objective.completed ? CompletedTextWidth : TextWidth;
        _title.Text = GetTitle(_objective);
        _title.FontSize = 50;
        // Use a smaller font if the title needs two lines.
        if (_title.Measure(width).Y > 70)
            _title.FontSize = 46;
        _title.WrapEvenly(width);
    }

    internal static string GetTitle(ObjectiveData objective)
    {
        var type = objective.objectiveType;
        var isPlural = objective.goal > 1 && _typesWithPluralTitle.Contains(type);
        var title = Text(isPlural ? $"objective_{type}s" : $"objective_{type}", ("num", Notation.SpacedNumber(objective.goal)));
        // Part 1 of this objective is the second chapter, because the first chapter is too short.
        var chapterName = type == complete_country ? Text($"chapter_name_{objective.part + 1}") : "";
        return title.Replace("{country_name}", chapterName);
    }

    private void ShowDescription()
    {
        var type = _objective.objectiveType;
        // A chapter's objective shows its description until the player has won the first level, and then the progress bar.
        var isReplacedByProgressBar = type == complete_country && _objective.progress > 0;
        var isVisible = _typesWithDescription.Contains(type) && !_objective.completed && !isReplacedByProgressBar;
        _description.Object.Active = isVisible;
        if (!isVisible)
            return;
        _description.Text = Text($"objective_desc_{type}");
        _description.FontSize = 38;
        _description.WrapEvenly(TextWidth);
    }

    private void SetProgressBar()
    {
        var progress = _objective.progress;
        var goal = _objective.goal;
        var isHiddenWhileEmpty = _objective.objectiveType is use_boosters or complete_country;
        var hasVisibleProgress = progress > 0 || !isHiddenWhileEmpty;
        _progressRect.Active = !_objective.completed && goal > 1 && hasVisibleProgress;
        _progressBar.Progress = goal > 0 ? (float)progress / goal : 0;
        _progressLabel.Text = $"{Notation.SpacedNumber(progress)} / {Notation.SpacedNumber(goal)}";
    }

    private void ShowReward(Image icon, Label amount)
    {
        icon.Show(RewardSprites.GetRewardSprite(_objective.rewardType));
        amount.Text = Rewards.FormatAmount(_objective.rewardType, _objective.rewardAmount);
    }

    private void AnimateCell()
    {
        _canvasGroup.Alpha = 1;
        Rect.Height = Size.Y;
        _content.LocalScale = default;
        _claimButton.Rect.LocalScale = Vector2.One;
        var appearance = _content.ScaleTo(1, 0.5f).SetEase(Ease.OutBack).SetTarget(this);
        if (!_objective.completed)
            return;
        appearance.OnComplete(_sparks.Play);
        _claimButton.Object.ScaleTo(0.9f, 1.2f).SetEase(Ease.OutSine).SetLoops(-1, LoopMode.YoYo).SetTarget(this);
    }

    private void ClaimRewardButtonClicked()
    {
        var wasAlreadyClaimed = Objectives.ObjectiveCollect(_objective.objectiveType, _objective.part, _objective.week, _temporality);
        if (wasAlreadyClaimed)
            return;
        onClaimed(_objective, _completedReward.Icon.Rect, _temporality);
        CollapseCellviewAnimation();
    }

    private void CollapseCellviewAnimation()
    {
        App.Tweens.Kill(this);
        _canvasGroup.FadeTo(0, 0.3f).SetDelay(0.2f).SetEase(Ease.OutSine).SetTarget(this);
        _content.ScaleTo(0, 0.3f).SetDelay(0.3f).SetEase(Ease.OutSine).SetTarget(this);
        App.Tweens.AnimateValue(Size.Y, 0, 0.3f, height => Rect.Height = height).SetDelay(0.3f).SetEase(Ease.OutSine).SetTarget(this)
            .OnComplete(() => Object.Active = false);
    }
}

/// <summary>Pool of reusable cells for objectives.</summary>
public sealed class ObjetivesPool(Func<SceneObject, ObjectiveCellview> factory) : GenericPool<ObjectiveCellview>(factory);
